#pragma once
// All at once, for branches that still include it. What each speaks of stands in one of these.
#include "data/Activities.h"
#include "data/Channels.h"
#include "data/Destination.h"
#include "data/Features.h"
#include "data/Kinds.h"
#include "data/Modes.h"
#include "data/Notices.h"

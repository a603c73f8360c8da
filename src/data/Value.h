#pragma once
#include "engine/Value.h"  // lives there because the engine reads its own settings and lists with it

#pragma once

#include "data/Destination.h"
#include "engine/List.h"
#include "net/Sender.h"

// What the popups that several screens open must know, as long as their entries say nothing else.
List<Request> popupRequests(PopupId popupId);

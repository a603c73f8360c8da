#pragma once

#include "data/Destination.h"
#include "engine/List.h"
#include "net/Sender.h"

// Returns the requests that a popup needs, unless its `PopupEntry` has its own.
List<Request> defaultPopupRequests(PopupId popupId);

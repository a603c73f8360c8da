#pragma once
#include <functional>

#include "data/OwnedItem.h"

class Scope;

// The next point of one of the player's manuals, or the way to its next floor: the server is asked what that takes, and
// a popup opens. `changed` comes when it is closed, if the asking screen is still there; the manual is up to date then.
void openManualStudy(Scope& owner, const OwnedItem& manual, std::function<void()> onChanged);

// The manual is as the server tells it. What was used up for it is gone, and whoever wears it hears of it.
void applyManualGrowth(const OwnedItem& manual, const Json& reply);

#pragma once
#include <functional>

#include "data/Owned.h"

class Scope;

// The next point of one of the player's manuals, or the way to its next floor: the server is asked what that takes, and
// a popup opens. `changed` comes when it is closed, if the asking screen is still there; the manual is up to date then.
void studyManual(Scope& asking, const Owned& manual, std::function<void()> changed);

// The manual is as the server tells it. What was used up for it is gone, and whoever wears it hears of it.
void manualGrew(const Owned& manual, const Value& reply);

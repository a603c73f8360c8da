#pragma once
#include <functional>
#include <optional>
#include <string>

#include "data/Destination.h"
#include "data/Features.h"
#include "engine/List.h"
#include "engine/Names.h"

// Whether a feature is open for the player; if not, a message says from when.
bool mayOpen(OPENCHECK_TYPE feature);

// Shows on a button whether its feature is open: if not, it is grey and tells the level from which on it will be. It
// still takes taps, whose handler asks `mayOpen`.
void showLock(Node& button, OPENCHECK_TYPE feature);

// The same for any other condition, in a few words; "" once it is met.
void showCondition(Node& button, const std::string& condition);

// The buttons of a screen that lead elsewhere, some of them only once a feature is open.
struct Jump {
    std::string button;
    Destination to;
    std::optional<OPENCHECK_TYPE> feature = {};
};
void setJumps(Names& ui, const List<Jump>& jumps, const std::function<void(Destination to)>& go);

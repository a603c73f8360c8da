#pragma once
#include <vector>

#include "standin/Account.h"

// The six values that a piece of equipment is told with: its own at its level, and what refining adds to them.
std::vector<Value> baseOf(const Value& piece);

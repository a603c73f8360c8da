#pragma once
#include <vector>

#include "standin/Account.h"

// The six values that a piece of equipment is told with: its own at its level, and what reforging adds to them. A worn
// one gives more where its place is tempered.
std::vector<Value> baseOf(const Value& piece);
std::vector<Value> wornBaseOf(Account& account, const Value& piece);

int placesTaken(const Value& things);  // in their bag: costumes have room of their own

Value temperedSlots(Account& account, int place);  // how far those of a place are, as line-ups tell it

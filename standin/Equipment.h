#pragma once
#include <vector>

#include "standin/Account.h"
#include "standin/Worth.h"

// The six values that a piece of equipment is told with: its own at its level, and what reforging adds to them.
std::vector<Value> baseOf(const Value& piece);

std::vector<Value> forgedWith(const Value& piece);  // all silver and stones that its growth has taken

// A worn one gives more where its place is tempered, and also what only reforging has brought.
Gifts wornGives(Account& account, const Value& piece);
Gifts mastersGive(Account& account, int place);  // for all pieces and books there that have come as far

int placesTaken(const Value& things);  // in their bag: costumes have room of their own

Value temperedSlots(Account& account, int place);  // how far those of a place are, as line-ups tell it

#pragma once
#include <vector>

#include "standin/Account.h"
#include "standin/BonusSum.h"

// The six values that a piece of equipment is told with: its own at its level, and what reforging adds to them.
std::vector<Json> pieceValues(const Json& piece);

std::vector<Json> forgingCosts(const Json& piece);  // all silver and stones that its growth has taken

// A worn one gives more where its place is tempered, and also what only reforging has brought.
Bonuses wornPieceBonuses(Account& account, const Json& piece);
Bonuses masterBonuses(Account& account, int lineUpSlot);  // for all pieces and books there that have come as far

int usedSlots(const Json& things);  // in their bag: costumes have room of their own

Json temperingReply(Account& account, int lineUpSlot);  // how far those of a place are, as line-ups tell it

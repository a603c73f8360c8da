#pragma once
#include <vector>

#include "standin/Account.h"
#include "standin/BonusSum.h"

// The six base values of a piece at its level, with what reforging adds to them.
std::vector<Json> pieceValues(const Json& piece);

// The silver and stones that were spent on a piece.
std::vector<Json> forgingCosts(const Json& piece);

// The bonuses of a worn piece: its values, the tempering of its slot, and properties that only reforging has added.
Bonuses wornPieceBonuses(const Account& account, const Json& piece);
// The bonuses for which all pieces and books of this slot must have reached a level.
Bonuses masteryBonuses(const Account& account, int lineUpSlot);

// The number of slots that items take in their bag. Costumes take none.
int usedSlots(const Json& items);

// The tempering of all equipment slots, in the format of line-up replies.
Json temperingReply(const Account& account, int lineUpSlot);

#pragma once

#include "data/ItemStack.h"
#include "engine/List.h"

// The player has won these, or paid and received them. Money follows at once, the lists in which they stand are renewed
// where they show, and unless it was money alone, what else may have grown is asked for: level, stamina, badges. Gold
// and silver among them are added, unless the answer that is being given has told how much there is. Uses also tell all
// pages of the `bag`.
void addGains(const List<ItemStack>& items, const Json& bagPages = {});

void addBattleGains(const Json& reply);  // whose answer tells things and coins apart

bool isMoney(const ItemStack& item);  // gold or silver

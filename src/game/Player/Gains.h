#pragma once

#include "data/ItemStack.h"
#include "engine/List.h"

// Takes over items that the player has received. Gold and silver are added at once, unless the current reply contains
// the new amounts. The lists of all other items become outdated, and the player's state is fetched, because level,
// stamina and badges may have changed. `bagPages` are the lists that replies to the use of an item contain.
void applyGains(const List<ItemStack>& items, const Json& bagPages = {});

// Takes over the rewards from the reply to a battle, which lists items and coins separately.
void applyBattleGains(const Json& reply);

bool isGoldOrSilver(const ItemStack& item);

#pragma once

#include "data/OwnedItem.h"
#include "engine/List.h"
#include "game/Player/Sale.h"

// The player's own heroes live in player().heroes(), their souls in player().items(BAG_TYPE::canhun). This is what
// their screens know of them besides.
List<SellableItem> sellableHeroes();
List<OwnedItem> heroFoodFor(const InstanceId& eater);  // the weakest first
long long heroFeedExperience(const OwnedItem& hero);   // the experience that he gives
int levelForRank(const Item& hero, int rank);          // that he needs for it

#pragma once

#include "data/OwnedItem.h"
#include "engine/List.h"
#include "game/Player/Sale.h"

List<SaleOrFoodItem> sellableHeroes();
// Returns the heroes that may be fed to `eater`, the weakest first.
List<OwnedItem> heroFoodFor(const InstanceId& eater);
// Returns the experience that another hero gains from eating this one.
long long heroExperienceAsFood(const OwnedItem& hero);
// Returns the level that the hero needs before advancing to `rank`.
int requiredHeroLevelForRank(const Item& hero, int rank);

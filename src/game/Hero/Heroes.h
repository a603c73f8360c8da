#pragma once

#include "data/Owned.h"
#include "engine/List.h"
#include "game/Player/Sale.h"

// The player's own heroes live in player().heroes(), their souls in player().items(BAG_TYPE::canhun). This is what
// their screens know of them besides.
List<Ware> heroesToSell();
List<Owned> heroesToFeed(const ObjectId& to);   // the weakest first
long long feedValue(const Owned& hero);         // the experience that he gives
int levelForClass(const Thing& hero, int cls);  // that he needs for it

#pragma once
#include <string>

#include "data/Features.h"
#include "data/Value.h"
#include "engine/List.h"

// Whether a feature is open for the player, and if not, what to say.
struct Unlock {
    bool open = true;
    std::string message;
    int level = 0;  // that the player has still to reach; 0: his level is no obstacle
};

Unlock unlock(OPENCHECK_TYPE feature);
Unlock unlockSpeed(int step);  // of battles, from 1

// Features with several places open one after the other. Places count from 0.
int placeLevel(OPENCHECK_TYPE feature, int place);  // 0: such a place will never open
int openPlaces(OPENCHECK_TYPE feature, int level);

// The features to announce after a rise in level, in the order in which they opened.
List<OPENCHECK_TYPE> openedBetween(int before, int now);

// What a rise in level brings.
struct LevelGain {
    int energy = 0, gold = 0;
    int heroes = 0;  // that the line-up takes from now on
};
LevelGain gainedBetween(int before, int now);

Value vipRow(int vip);  // of the VIP levels; empty above the last one

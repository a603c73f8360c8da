#pragma once
#include <string>

#include "data/Feature.h"
#include "data/Json.h"
#include "engine/List.h"

// Whether a feature is open for the player, and if not, what to say.
struct FeatureAccess {
    bool isOpen = true;
    std::string lockedText;
    int missingLevel = 0;  // that the player has still to reach; 0: his level is no obstacle
};

FeatureAccess accessTo(Feature feature);
FeatureAccess accessToBattleSpeed(int speedStep);  // of battles, from 1

// Features with several places open one after the other. Places count from 0.
int slotUnlockLevel(Feature feature, int slotIndex);  // 0: such a place will never open
int openSlotCount(Feature feature, int playerLevel);

// The features to announce after a rise in level, in the order in which they opened.
List<Feature> featuresOpenedBetween(int previousLevel, int newLevel);

// What a rise in level brings.
struct LevelUpGains {
    int energy = 0, gold = 0;
    int lineUpSlots = 0;  // that the line-up takes from now on
};
LevelUpGains levelUpGains(int previousLevel, int newLevel);

Json vipLevelRow(int vipLevel);  // of the VIP levels; empty above the last one

#pragma once
#include <string>

#include "data/Feature.h"
#include "data/Json.h"
#include "engine/List.h"

// Whether the player may use a feature.
struct FeatureAccess {
    bool isOpen = true;
    std::string lockedText;           // tells the player what is missing, or "" if the feature is open
    int unlockLevelIfNotReached = 0;  // the level that the player has yet to reach, or 0
};

FeatureAccess accessTo(Feature feature);
FeatureAccess accessToBattleSpeed(int speedFactor);

// These two are for features whose slots open one after the other. The level is 0 for a slot that never opens.
int unlockLevelIfSlotExists(Feature feature, int slotIndex);
int openSlotCount(Feature feature, int playerLevel);

// The features to announce when the player's level has risen, in the order of their levels.
List<Feature> newFeaturesToAnnounce(int previousLevel, int newLevel);

struct LevelUpGains {
    int energy = 0, gold = 0;
    int totalLineUpSlots = 0;  // the new total, not the gain
};
LevelUpGains levelUpGains(int previousLevel, int newLevel);

// The row is empty above the highest VIP level.
Json vipLevelRow(int vipLevel);

#pragma once

#include "data/OwnedItem.h"
#include "engine/List.h"
#include "game/Player/LineUp.h"
#include "ui/ChangeView.h"

// What pieces of equipment give, and what it takes to make them better. A worn piece gives more where its place in the
// line-up is tempered.

std::string equipmentSlotName(const Item& piece);  // where it is worn: 兵器

// What it gives as it is now: each of its properties once, reforging and tempering (0 to 10) included.
List<PropertyChange> equipmentProperties(const OwnedItem& piece, int temperingLevel);
int temperingLevelOf(const OwnedItem& piece, const LineUpHero* wearer);  // how far its place is
double temperingBonusShare(int slot, int property, int temperingLevel);  // by how much that is more: 0.06
double valueWithTempering(double base, int slot, int property, int temperingLevel);

int maxStrengthenLevel(int ownerLevel = 0);                              // the level; it rises with that of its owner
List<PropertyChange> nextLevelGains(const OwnedItem& piece, int level);  // by the next one alone
long long strengthenCostSilver(const OwnedItem& piece, int level);       // in silver, for the next one
long long maxAutoStrengthenCost(const OwnedItem& piece, int level);      // at most, for a row of blows
CheckedPointer<const OwnedItem> betterUnwornPiece(
    const OwnedItem& piece);  // that nobody wears: at the same level it gives more

// A property that reforging can raise.
struct ReforgedProperty {
    int propertyId = 0;
    double baseValue = 0, reforgeBonus = 0;  // by itself, and by reforging
    double pendingChange = 0;                // by the last try, which is not kept yet
};
long long maxReforgeBonus(const OwnedItem& piece, int property);  // at its level

// After requests that made it better: the player has it so at once.
void applyStrengthening(const OwnedItem& piece, int level, const Json& propertyValues);
void applyReforging(const OwnedItem& piece, const List<ReforgedProperty>& properties);

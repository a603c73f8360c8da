#pragma once
#include <optional>

#include "data/OwnedItem.h"
#include "engine/List.h"
#include "game/Player/LineUp.h"
#include "ui/ChangeView.h"

// Rules for the properties of equipment and for improving it. Tempering belongs to a slot of the line-up, not to the
// piece: a worn piece gets a bonus from its slot.

// Returns the name of the slot in which the piece is worn, such as 兵器.
std::string equipmentSlotName(const Item& piece);

// Returns each present property once. The values include reforging and tempering; `before` and `after` are the same.
List<PropertyChange> currentEquipmentProperties(const OwnedItem& piece, int temperingLevel);
// Returns 0 if the piece is not worn or the wearer is not known.
int temperingLevelOf(const OwnedItem& piece, const LineUpHero* wearer);
// Returns 0.06 for a bonus of 6%.
double temperingBonusShare(int equipmentSlot, int propertyId, int temperingLevel);
double valueWithTempering(double base, int equipmentSlot, int propertyId, int temperingLevel);

// Without `otherPlayerLevel` the player's own level counts.
int maxStrengthenLevel(std::optional<int> otherPlayerLevel = {});
// Compares the values at `fromLevel` and at the level after it.
List<PropertyChange> nextLevelChanges(const OwnedItem& piece, int fromLevel);
// Returns the cost of the step from `fromLevel` to the next, or 0 if there is none.
long long strengthenCostSilver(const OwnedItem& piece, int fromLevel);
// Returns the highest possible cost of one automatic strengthening, in silver.
long long maxAutoStrengthenCostSilver(const OwnedItem& piece, int fromLevel);
// Returns the best unworn piece for the same slot that would be stronger at the same level, or null.
CheckedPointer<const OwnedItem> unwornPieceWithMorePotential(const OwnedItem& piece);

// A property that reforging can raise.
struct ReforgeableProperty {
    int propertyId = 0;
    double baseValue = 0, reforgeBonus = 0;
    // The change that the last try drew. It counts only once the player keeps it.
    double pendingChange = 0;
};
// The limit rises with the level of the piece.
long long maxReforgeBonus(const OwnedItem& piece, int propertyId);

// These two update the player's list of equipment after a successful request, without fetching it again.
void applyStrengthening(const OwnedItem& piece, int newLevel, const Json& newSalePriceSilver);
void applyReforging(const OwnedItem& piece, const List<ReforgeableProperty>& properties);

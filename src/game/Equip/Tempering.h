#pragma once

#include "data/OwnedItem.h"
#include "engine/List.h"
#include "ui/ChangeView.h"
#include "ui/LevelBar.h"

// The tempering of one of a hero's equipment slots. Any piece that is worn in the slot gets the bonus.
struct TemperedSlot {
    TemperedSlot() = default;
    explicit TemperedSlot(const Json& record);

    // The piece that is worn in the slot.
    InstanceId pieceInstanceId;
    int itemId = 0;
    int equipmentSlot = 0, level = 0;
    // Counts from 0 at each level.
    double experienceSinceLevelUp = 0;

    // False while the list of equipment has not been fetched.
    bool isPieceDataComplete() const;
    bool isMaxLevel() const { return level >= maxLevel(); }
    static int maxLevel();

    // These three belong to a single try.
    long long stoneCostPerTry() const;
    long long silverCostPerTry() const;
    double experiencePerTry() const;
    double experienceOfWholeLevel() const;

    // Returns 1 to 4: how far the slot is on the way to the next level.
    int currentQuarterNumber() const;
    // The chance that a try completes the level at once. It rises with the experience and may exceed 1.
    double luckyLevelUpChance() const;

    LevelProgress progress() const {
        return {level, experienceSinceLevelUp, isMaxLevel() ? 0 : experienceOfWholeLevel()};
    }
    // `AllProperties` includes those that the next level does not raise.
    enum PropertySelection { ImprovedProperties, AllProperties };
    List<PropertyChange> nextLevelChanges(PropertySelection selection) const;
};

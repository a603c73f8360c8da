#pragma once

#include "data/OwnedItem.h"
#include "engine/List.h"
#include "ui/ChangeView.h"
#include "ui/LevelBar.h"

// A slot of a place in the line-up. Whatever is worn there gives more, the further it is tempered.
struct TemperedSlot {
    TemperedSlot() = default;
    explicit TemperedSlot(const Json& record);

    InstanceId object;  // of the piece that is worn there now,
    int itemId = 0;     // and what it is
    int slot = 0, level = 0;
    double exp = 0;  // within the level

    bool isPieceKnown() const;  // false while the list of equipment that has the worn piece is missing
    bool isMaxLevel() const { return level >= maxLevel(); }
    static int maxLevel();

    // One try.
    long long stoneCost() const;
    long long silverCost() const;
    double experienceGain() const;
    double neededExperience() const;  // for the next level

    // What brings the next level at once becomes more likely with each quarter of the way.
    int progressQuarter() const;      // 1 to 4
    double luckyLevelChance() const;  // 0 to 1, and more

    LevelProgress progress() const { return {level, exp, isMaxLevel() ? 0 : neededExperience()}; }
    List<PropertyChange> nextLevelChanges(
        bool allProperties) const;  // by the next level: what it tempers, or all four values
};

#pragma once
#include "data/OwnedItem.h"
#include "ui/LevelBar.h"

// The experience that books and spirits need for each level, by quality.
//     inline constexpr LevelCurve curve{"data_soul_soul", "arr_exp", "arr_sumexp", 5};
struct LevelCurve {
    // The columns contain the experience to the next level, and from the first level on.
    const char *tableName, *stepColumn, *totalColumn;
    // This is a row of the table of level limits.
    int levelLimitRowId;

    int maxLevel() const;
    // Returns the item's progress after it has gained more experience.
    LevelProgress progressOf(const OwnedItem& item, long long gainedExperience = 0) const;
    long long totalExperience(const OwnedItem& item) const;
    long long experienceToMaxLevel(const OwnedItem& item) const;

private:
    long long experienceFromColumn(const char* column, const OwnedItem& item, int level) const;
};

#pragma once
#include "data/OwnedItem.h"
#include "ui/LevelBar.h"

// How books and spirits gain levels: a table says what each one takes, by quality.
//     inline constexpr LevelCurve curveTo{"data_soul_soul", "arr_exp", "arr_sumexp", 5};
struct LevelCurve {
    const char *tableName, *stepColumn, *totalColumn;  // and its columns: to the next level, and from the first one on
    int limitId;                                       // the row of the table of limits

    int maxLevel() const;
    LevelProgress progressOf(const OwnedItem& item,
                             long long gainedExperience = 0) const;  // once it has gained so much more
    long long totalExperience(const OwnedItem& item) const;          // through all its levels
    long long experienceToMaxLevel(const OwnedItem& item) const;     // until it is at the highest one

private:
    long long experienceAt(const char* column, const OwnedItem& item, int level) const;
};

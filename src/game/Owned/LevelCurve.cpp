/*
 * Turns an item's level and experience into progress by reading tables with a row for each level
 * and a value for each quality.
 */
#include "game/Owned/LevelCurve.h"

#include <algorithm>

#include "data/Tables.h"

// Level 0 reads row 1, and quality 3 reads index 2; qualities outside 1 to 5 are clamped.
long long LevelCurve::experienceFromColumn(const char* column, const OwnedItem& item, int level) const {
    return table(tableName).find(level + 1)[column][std::clamp(item.quality(), 1, 5) - 1].toLong();
}

int LevelCurve::maxLevel() const {
    return table("data_shangxiansheding_shangxiansheding").find(levelLimitRowId)["level"].toInt();
}

LevelProgress LevelCurve::progressOf(const OwnedItem& item, long long gainedExperience) const {
    const int highestLevel = maxLevel();
    int level = std::max(item.level, 0);
    long long experience = item.experienceSinceLevelUp + gainedExperience;
    // If the steps cost 100 and 150, an item with 30 that gains 250 rises two levels and keeps 30.
    // Without a gain the stored level stays as it is.
    for (; gainedExperience > 0 && level < highestLevel && experience >= experienceFromColumn(stepColumn, item, level);
         ++level)
        experience -= experienceFromColumn(stepColumn, item, level);
    return {level, double(experience),
            level < highestLevel ? double(experienceFromColumn(stepColumn, item, level)) : 0};
}

long long LevelCurve::totalExperience(const OwnedItem& item) const {
    return experienceFromColumn(totalColumn, item, item.level) + item.experienceSinceLevelUp;
}

long long LevelCurve::experienceToMaxLevel(const OwnedItem& item) const {
    return std::max(experienceFromColumn(totalColumn, item, maxLevel()) - totalExperience(item), 0ll);
}

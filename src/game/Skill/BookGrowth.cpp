/*
 * Computes what feeding and refining do to a book and takes over the results from replies. The
 * feeding side leaves the levels to bookLevels and adds the choice of food, its worth, its cost
 * and the growth of properties. The refining side derives its list from one running count, which
 * is dealt out over the properties of arr_nature2 in turn. The calculations change nothing; the
 * two apply functions pass new values to applyGrowth.
 */
#include "game/Skill/BookGrowth.h"

#include <algorithm>

#include "data/OptionalColumnsRegistrar.h"
#include "data/Player.h"
#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "data/TrainingProgress.h"
#include "game/Owned/Growth.h"
#include "game/Owned/LevelCurve.h"

namespace {

const OptionalColumnsRegistrar optionalColumns{"data_refine_refine",
                                               {"arr_nature2", "arr_value2", "arr_nature1", "arr_value1", "arr_level"}};

constexpr LevelCurve bookLevels{"data_kongfu_kongfu", "exp", "sumexp", 4};
// This row of the table of limits has the highest level at which a book gains a property.
constexpr int levelLimitRow = 8;
constexpr int silverPerExperience = 5, maxCycles = 10;
// The slot number of a book plus this offset is the slot number of the notes that can only be fed to such books.
constexpr int foodSlotOffset = 96;

// The two lists belong together by position. A property that the row does not list gains nothing,
// so it stays the same at any level.
double gainPerLevel(const Json& row, int property) {
    for (int i = 0; i < int(row["arr_nature"].listSize()); ++i)
        if (row["arr_nature"][i].toInt() == property) return row["arr_addition"][i].toDouble();
    return 0;
}

}  // namespace

int maxBookLevel() {
    return bookLevels.maxLevel();
}

LevelProgress bookProgress(const OwnedItem& book, long long gainedExperience) {
    return bookLevels.progressOf(book, gainedExperience);
}

List<PropertyChange> bookPropertyChanges(const OwnedItem& book, int additionalLevels) {
    const Json row = book.row(), baseValues = book.record["baseRate"];
    List<PropertyChange> changes;
    // The position of a base value selects its id in bookBasePropertyIds, and the limit of 4
    // bounds that index.
    for (int i = 0; i < int(std::min<std::size_t>(baseValues.listSize(), 4)); ++i) {
        const int property = bookBasePropertyIds[i];
        // A value of 100 that gains 12.5 per level becomes 125 after 2 levels.
        if (const double value = baseValues[i].toDouble(); value > 0)
            changes.push_back({value, value + gainPerLevel(row, property) * additionalLevels, property});
    }
    return changes;
}

List<OwnedItem> bookFoodFor(const OwnedItem& book) {
    const int slot = book.row()["pos"].toInt();
    List<OwnedItem> foods;
    for (const OwnedItem& food : itemsNotInUseOrLocked(player().books().all())) {
        const Json row = food.row();
        // For a book of slot 3, this accepts rows with pos 99, and rows with pos 3 if their lysis
        // is 1.
        const bool isFood =
            row["pos"].toInt() == slot + foodSlotOffset || (row["pos"].toInt() == slot && row["lysis"].toInt() == 1);
        // A book that has been refined, and so has a propsN other than 0, is not offered, nor is
        // the fed book itself.
        if (isFood && food.instanceId != book.instanceId && food.record["propsN"].toInt() == 0) foods.push_back(food);
    }
    return foods;
}

long long bookExperienceAsFood(const OwnedItem& food) {
    return bookLevels.totalExperience(food) + food.row()["exp"].toLong();
}

long long bookExperienceToMaxLevel(const OwnedItem& book) {
    return bookLevels.experienceToMaxLevel(book);
}

long long bookFeedingCostSilver(const OwnedItem& book, long long gainedExperience) {
    // At quality 4, 200 experience cost 200 * 3 * 5 = 3000 silver; at quality 1 feeding is free.
    return gainedExperience * (book.quality() - 1) * silverPerExperience;
}

List<PropertyUnlock> propertyUnlocksOf(const OwnedItem& book) {
    const Json row = table("data_refine_refine").find(book.id);
    const int maxLevel = table("data_shangxiansheding_shangxiansheding").find(levelLimitRow)["level"].toInt();
    List<PropertyUnlock> properties;
    // The entries of the three lists match by position. With a limit of 80, unlocks at 40 and 80
    // are kept and one at 100 is not.
    for (int i = 0; i < int(row["arr_nature1"].listSize()); ++i)
        if (const int level = row["arr_level"][i].toInt(); level <= maxLevel)
            properties.push_back({row["arr_nature1"][i].toInt(), level, row["arr_value1"][i].toDouble()});
    return properties;
}

RichString propertyUnlocksText(const OwnedItem& book) {
    RichString text;
    for (const PropertyUnlock& property : propertyUnlocksOf(book)) {
        const bool isReached = book.level >= property.minLevel;
        const std::string levelSuffix = isReached ? "" : fmt::format("({}{})", property.minLevel, tr("@jiesuo"));
        text.runs.push_back({fmt::format("{}{}{}", text.runs.empty() ? "" : "\n",
                                         propertyText(property.propertyId, property.value), levelSuffix),
                             paletteColor(isReached ? "title" : "grey")});
    }
    return text;
}

List<RefinedProperty> refinedProperties(const OwnedItem& book, int totalRefineCount) {
    const Json row = table("data_refine_refine").find(book.id), properties = row["arr_nature2"];
    List<RefinedProperty> refined;
    if (row["Refine"].toInt() <= 0) return refined;
    const int propertyCount = int(properties.listSize());
    // At the full count the remainder is 0, which would look like the start of a new cycle. isFull
    // therefore marks each property as raised and none as next.
    const bool isFull = isFullyRefined(book, totalRefineCount);
    for (int i = 0; i < propertyCount; ++i) {
        // After 7 refinements of 3 properties, 7 / 3 = 2 and 7 % 3 = 1: the first has 3, the
        // others 2, and the second is next. Without properties the loop does not run, so nothing
        // is divided by 0.
        const bool isRaisedInCycle = i < totalRefineCount % propertyCount;
        refined.push_back({.propertyId = properties[i].toInt(),
                           .valuePerRefinement = row["arr_value2"][i].toDouble(),
                           .refineCount = totalRefineCount / propertyCount + isRaisedInCycle,
                           .wasRaisedThisCycle = isRaisedInCycle || isFull,
                           .isNext = !isFull && i == totalRefineCount % propertyCount});
    }
    return refined;
}

bool isFullyRefined(const OwnedItem& book, int totalRefineCount) {
    // With 3 properties, a book is full at 30. One without properties counts as full from the
    // start.
    return totalRefineCount >= maxCycles * int(table("data_refine_refine").find(book.id)["arr_nature2"].listSize());
}

void applyFedBookState(const OwnedItem& book, const Json& state) {
    const CheckedPointer<const OwnedItem> ownedBook = player().books().find(book.instanceId);
    // A reply that repeats the known level and experience is skipped, as is one without lv.
    const bool isUnchanged = ownedBook && ownedBook->level == state["lv"].toInt() &&
                             ownedBook->experienceSinceLevelUp == state["exp"].toInt();
    if (isUnchanged || !state.has("lv")) return;
    applyGrowth(ItemKind::Book, book.instanceId,
                {{"level", state["lv"]}, {"curExp", state["exp"]}, {"baseRate", state["baseRate"]}});
}

void applyRefinedBookState(const OwnedItem& book, const Json& state) {
    const CheckedPointer<const OwnedItem> ownedBook = player().books().find(book.instanceId);
    // propsN is the running count of refinements, which the reply calls cnt. An equal count
    // changes nothing.
    const bool isUnchanged = ownedBook && ownedBook->record["propsN"].toInt() == state["cnt"].toInt();
    if (isUnchanged || !state.has("cnt")) return;
    applyGrowth(ItemKind::Book, book.instanceId, {{"propsN", state["cnt"]}});
}

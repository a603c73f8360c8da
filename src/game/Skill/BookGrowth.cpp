#include "game/Skill/BookGrowth.h"

#include <algorithm>

#include "data/OptionalColumns.h"
#include "data/Player.h"
#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "data/TrainingProgress.h"
#include "game/Owned/Growth.h"
#include "game/Owned/LevelCurve.h"

namespace {

const OptionalColumns someRefined{"data_refine_refine",
                                  {"arr_nature2", "arr_value2", "arr_nature1", "arr_value1", "arr_level"}};

constexpr LevelCurve levels{"data_kongfu_kongfu", "exp", "sumexp", 4};
// This row of the table of limits has the highest level for such properties.
constexpr int unlockedRow = 8;
constexpr int silverEach = 5, cycles = 10;
// The slot number of a book plus this offset is the slot number of the notes that can only be fed to such books.
constexpr int toItsFood = 96;

double eachLevel(const Json& row, int property) {
    for (int i = 0; i < int(row["arr_nature"].size()); ++i)
        if (row["arr_nature"][i].toInt() == property) return row["arr_addition"][i].toDouble();
    return 0;
}

}  // namespace

int maxBookLevel() {
    return levels.maxLevel();
}

LevelProgress bookProgress(const OwnedItem& book, long long gainedExperience) {
    return levels.progressOf(book, gainedExperience);
}

List<PropertyChange> bookProperties(const OwnedItem& book, int additionalLevels) {
    const Json row = book.row(), rates = book.record["baseRate"];
    List<PropertyChange> all;
    for (int i = 0; i < int(std::min<std::size_t>(rates.size(), 4)); ++i) {
        const int property = bookBasePropertyIds[i];
        if (const double now = rates[i].toDouble(); now > 0)
            all.push_back({now, now + eachLevel(row, property) * additionalLevels, property});
    }
    return all;
}

List<OwnedItem> bookFoodFor(const OwnedItem& book) {
    const int slot = book.row()["pos"].toInt();
    List<OwnedItem> all;
    for (const OwnedItem& food : itemsNotInUse(player().books().all())) {
        const Json row = food.row();
        const bool fits =
            row["pos"].toInt() == slot + toItsFood || (row["pos"].toInt() == slot && row["lysis"].toInt() == 1);
        if (fits && food.instanceId != book.instanceId && food.record["propsN"].toInt() == 0) all.push_back(food);
    }
    return all;
}

long long bookFeedExperience(const OwnedItem& food) {
    return levels.totalExperience(food) + food.row()["exp"].toLong();
}

long long bookExperienceToMaxLevel(const OwnedItem& book) {
    return levels.experienceToMaxLevel(book);
}

long long feedingCostSilver(const OwnedItem& book, long long gained) {
    return gained * (book.quality() - 1) * silverEach;
}

List<LevelProperty> levelPropertiesOf(const OwnedItem& book) {
    const Json row = table("data_refine_refine").find(book.id);
    const int most = table("data_shangxiansheding_shangxiansheding").find(unlockedRow)["level"].toInt();
    List<LevelProperty> all;
    for (int i = 0; i < int(row["arr_nature1"].size()); ++i)
        if (const int level = row["arr_level"][i].toInt(); level <= most)
            all.push_back({row["arr_nature1"][i].toInt(), level, row["arr_value1"][i].toDouble()});
    return all;
}

RichString levelPropertiesText(const OwnedItem& book) {
    RichString words;
    for (const LevelProperty& one : levelPropertiesOf(book)) {
        const bool reached = book.level >= one.minLevel;
        const std::string when = reached ? "" : fmt::format("({}{})", one.minLevel, tr("@jiesuo"));
        words.runs.push_back(
            {fmt::format("{}{}{}", words.runs.empty() ? "" : "\n", propertyText(one.propertyId, one.value), when),
             paletteColor(reached ? "title" : "grey")});
    }
    return words;
}

List<RefinedProperty> refinedProperties(const OwnedItem& book, int refineCount) {
    const Json row = table("data_refine_refine").find(book.id), properties = row["arr_nature2"];
    List<RefinedProperty> all;
    if (row["Refine"].toInt() <= 0) return all;
    const int number = int(properties.size());
    const bool full = isFullyRefined(book, refineCount);
    for (int i = 0; i < number; ++i) {
        const bool inCycle = i < refineCount % number;
        all.push_back({.propertyId = properties[i].toInt(),
                       .valuePerRefinement = row["arr_value2"][i].toDouble(),
                       .refineCount = refineCount / number + inCycle,
                       .isRaisedInCycle = inCycle || full,
                       .isNext = !full && i == refineCount % number});
    }
    return all;
}

bool isFullyRefined(const OwnedItem& book, int refineCount) {
    return refineCount >= cycles * int(table("data_refine_refine").find(book.id)["arr_nature2"].size());
}

void applyBookFeeding(const OwnedItem& book, const Json& state) {
    const CheckedPointer<const OwnedItem> known = player().books().find(book.instanceId);
    const bool same = known && known->level == state["lv"].toInt() && known->experience == state["exp"].toInt();
    if (same || !state.has("lv")) return;
    applyGrowth(ItemKind::Book, book.instanceId,
                {{"level", state["lv"]}, {"curExp", state["exp"]}, {"baseRate", state["baseRate"]}});
}

void applyBookRefining(const OwnedItem& book, const Json& state) {
    const CheckedPointer<const OwnedItem> known = player().books().find(book.instanceId);
    const bool same = known && known->record["propsN"].toInt() == state["cnt"].toInt();
    if (same || !state.has("cnt")) return;
    applyGrowth(ItemKind::Book, book.instanceId, {{"propsN", state["cnt"]}});
}

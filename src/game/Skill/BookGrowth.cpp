#include "game/Skill/BookGrowth.h"

#include <algorithm>

#include "data/Player.h"
#include "data/Property.h"
#include "data/SomeRows.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "data/Training.h"
#include "game/Owned/Growth.h"
#include "game/Owned/LevelCurve.h"

namespace {

const SomeRows someRefined{"data_refine_refine",
                           {"arr_nature2", "arr_value2", "arr_nature1", "arr_value1", "arr_level"}};

constexpr LevelCurve levels{"data_kongfu_kongfu", "exp", "sumexp", 4};
constexpr int unlockedRow = 8;  // of the table of limits
constexpr int silverEach = 5, cycles = 10;
constexpr int toItsFood = 96;  // from the slot of a book to that of the notes that only feed its like

double eachLevel(const Value& row, int property) {
    for (int i = 0; i < int(row["arr_nature"].size()); ++i)
        if (row["arr_nature"][i].toInt() == property) return row["arr_addition"][i].toDouble();
    return 0;
}

}  // namespace

int mostBookLevel() {
    return levels.highest();
}

Progress progressOf(const Owned& book, long long gained) {
    return levels.progressOf(book, gained);
}

List<Change> ratesOf(const Owned& book, int more) {
    const Value row = book.row(), rates = book.record["baseRate"];
    List<Change> all;
    for (int i = 0; i < int(std::min<std::size_t>(rates.size(), 4)); ++i) {
        const int property = BASE_PROP_MAPPPING[i];
        if (const double now = rates[i].toDouble(); now > 0)
            all.push_back({now, now + eachLevel(row, property) * more, property});
    }
    return all;
}

List<Owned> foodsFor(const Owned& book) {
    const int slot = book.row()["pos"].toInt();
    List<Owned> all;
    for (const Owned& food : spares(player().books().all())) {
        const Value row = food.row();
        const bool fits =
            row["pos"].toInt() == slot + toItsFood || (row["pos"].toInt() == slot && row["lysis"].toInt() == 1);
        if (fits && food.object != book.object && food.record["propsN"].toInt() == 0) all.push_back(food);
    }
    return all;
}

long long feedValueOf(const Owned& food) {
    return levels.gatheredBy(food) + food.row()["exp"].toLong();
}

long long wantedBy(const Owned& book) {
    return levels.wantedBy(book);
}

long long silverToFeed(const Owned& book, long long gained) {
    return gained * (book.quality() - 1) * silverEach;
}

List<Unlocked> unlockedBy(const Owned& book) {
    const Value row = table("data_refine_refine").find(book.id);
    const int most = table("data_shangxiansheding_shangxiansheding").find(unlockedRow)["level"].toInt();
    List<Unlocked> all;
    for (int i = 0; i < int(row["arr_nature1"].size()); ++i)
        if (const int level = row["arr_level"][i].toInt(); level <= most)
            all.push_back({row["arr_nature1"][i].toInt(), level, row["arr_value1"][i].toDouble()});
    return all;
}

Words unlockedText(const Owned& book) {
    Words words;
    for (const Unlocked& one : unlockedBy(book)) {
        const bool reached = book.level >= one.level;
        const std::string when = reached ? "" : fmt::format("({}{})", one.level, tr("@jiesuo"));
        words.pieces.push_back(
            {fmt::format("{}{}{}", words.pieces.empty() ? "" : "\n", propertyText(one.property, one.value), when),
             palette(reached ? "title" : "grey")});
    }
    return words;
}

List<RefinedProperty> refinementOf(const Owned& book, int count) {
    const Value row = table("data_refine_refine").find(book.id), properties = row["arr_nature2"];
    List<RefinedProperty> all;
    if (row["Refine"].toInt() <= 0) return all;
    const int number = int(properties.size());
    const bool full = isFullyRefined(book, count);
    for (int i = 0; i < number; ++i) {
        const bool inCycle = i < count % number;
        all.push_back({.property = properties[i].toInt(),
                       .step = row["arr_value2"][i].toDouble(),
                       .times = count / number + inCycle,
                       .inCycle = inCycle || full,
                       .next = !full && i == count % number});
    }
    return all;
}

bool isFullyRefined(const Owned& book, int count) {
    return count >= cycles * int(table("data_refine_refine").find(book.id)["arr_nature2"].size());
}

void bookFed(const Owned& book, const Value& state) {
    const Maybe<const Owned> known = player().books().find(book.object);
    const bool same = known && known->level == state["lv"].toInt() && known->exp == state["exp"].toInt();
    if (same || !state.has("lv")) return;
    hasGrown(ITEM_TYPE::wuxue, book.object,
             {{"level", state["lv"]}, {"curExp", state["exp"]}, {"baseRate", state["baseRate"]}});
}

void bookRefined(const Owned& book, const Value& state) {
    const Maybe<const Owned> known = player().books().find(book.object);
    const bool same = known && known->record["propsN"].toInt() == state["cnt"].toInt();
    if (same || !state.has("cnt")) return;
    hasGrown(ITEM_TYPE::wuxue, book.object, {{"propsN", state["cnt"]}});
}

/*
 * Raises the level of a book by using up other books, and refines it in steps that cost silver and
 * materials. Both request handlers look up the book in the account and answer a preview with its
 * present state; otherwise they charge the account, change the stored item and read it again for
 * the reply. Progress lives in the item itself: level and curExp for strengthening, propsN for the
 * refining steps done. Prices, materials and refining bonuses all follow from propsN divided by
 * the steps per cycle. The functions outside the namespace compute from a given book and change no
 * account.
 */
#include "standin/Books.h"

#include <algorithm>

#include "data/Price.h"
#include "standin/Account.h"
#include "standin/DesignTables.h"
#include "standin/LineUp.h"

// Books of martial arts are strengthened by feeding other books to them, and refined step by step.
namespace {

constexpr BagKind bag = BagKind::Book;
// The ids for outer arts follow directly after these.
constexpr int innerSlot = 5, innerDigestId = 4076, innerTruthId = 4078;
constexpr int compendiumId = 5849;
// Cycles count from zero, so the second material is first needed in the sixth cycle.
constexpr int maxCycles = 10, firstTruthCycle = 5;

Json refiningRow(const Json& book) {
    return designTable("data_refine_refine").find(book["resId"]);
}

int maxBookLevel() {
    return maxLevelOf(LevelLimit::Book);
}

// The row key is level + 1, so level 0 reads row 1. The clamp keeps the index within the first
// five entries of the column: quality 3 reads entry 2, and quality 7 reads the same entry as
// quality 5.
long long experienceAt(const char* column, const Json& book, int level) {
    const int quality = std::clamp(itemRow(book)["quality"].toInt(), 1, 5);
    return designTable("data_kongfu_kongfu").find(level + 1)[column][quality - 1].toLong();
}

long long totalExperience(const Json& book) {
    return experienceAt("sumexp", book, book["level"].toInt()) + book["curExp"].toLong();
}

// In the table row, pos is the slot of the kind of book; in the item itself, pos and cid must both
// be 0. A refined book cannot be food, nor can the book feed on itself.
bool canFeed(const Json& food, const Json& book) {
    constexpr int notesOffset = 96;  // Notes cannot be worn. They have the slot of the books that they feed, plus this.
    const Json row = itemRow(food);
    const int foodSlot = row["pos"].toInt(), slot = itemRow(book)["pos"].toInt();
    const bool fits = foodSlot == slot + notesOffset || (foodSlot == slot && row["lysis"].toInt() == 1);
    return fits && food["cid"].toInt() == 0 && food["pos"].toInt() == 0 && food["propsN"].toInt() == 0 &&
           food["_id"].toString() != book["_id"].toString();
}

Json strengthen(Account& account, const Json& parameters) {
    // The first id is the book to strengthen, and the rest are used up for it.
    const std::vector<Json> ids = splitIds(parameters["cids"]);
    if (ids.empty()) throw RequestRefused{};
    Json book = account.findItem(bag, ids.front());
    long long cost = 0;
    if (parameters["op"].toInt() != previewOperation) {
        const std::vector<Json> foods(ids.begin() + 1, ids.end());
        if (foods.empty()) throw RequestRefused{};
        if (totalExperience(book) >= experienceAt("sumexp", book, maxBookLevel()))
            throw RequestRefused{ErrorCode::BookAtMaxLevel};
        long long gained = 0;
        // Every food is checked before silver is charged, so one unsuitable book refuses the
        // request with nothing spent.
        for (const Json& id : foods) {
            const Json food = account.findItem(bag, id);
            if (!canFeed(food, book)) throw RequestRefused{ErrorCode::InvalidParameters, "this book cannot be used up"};
            gained += totalExperience(food) + itemRow(food)["exp"].toLong();
        }
        // With 100 experience gained, a book of quality 3 costs 100 * 5 * 2 = 1000 silver, and one
        // of quality 1 costs nothing.
        cost = gained * 5 * (itemRow(book)["quality"].toInt() - 1);
        account.pay("silver", cost);
        int level = book["level"].toInt();
        long long experience = book["curExp"].toLong() + gained;
        // Each level takes its own share and the remainder carries over. If levels 3 and 4 need
        // 100 and 150, then 180 experience at level 3 gives level 4 with 80 left. At the highest
        // level the surplus stays in curExp.
        for (; level < maxBookLevel() && experience >= experienceAt("exp", book, level); ++level)
            experience -= experienceAt("exp", book, level);
        // The stored baseRate depends on the level, so it is computed from the grown book and
        // written together with the level.
        changeLineUp(account, [&] {
            const Json grown = book.with({{"level", level}, {"curExp", experience}});
            account.changeItem(bag, book["_id"],
                               {{"level", level}, {"curExp", experience}, {"baseRate", bookRates(grown)}});
        });
        account.removeItems(bag, foods);
        book = account.findItem(bag, book["_id"]);
    }
    const int level = book["level"].toInt();
    return Json::object({{"0", ""},
                         {"1", Json::object({{"resId", book["resId"]},
                                             {"star", book["star"]},
                                             {"lv", level},
                                             {"exp", book["curExp"]},
                                             {"limit", experienceAt("exp", book, level)},
                                             {"baseRate", book["baseRate"]},
                                             {"add", itemRow(book)["arr_addition"]},
                                             {"cost", cost}})},
                         {"2", account["silver"]}});
}

int stepsPerCycle(const Json& book) {
    return int(refiningRow(book)["arr_nature2"].listSize());
}

// The price is fixed within a cycle and rises by 2000 with the next. With 4 steps per cycle, 9
// steps done means cycle 2 and 6000 silver. The lower bound of 1 avoids a division by zero for
// books without refining steps.
long long refiningSilver(const Json& book) {
    return 2000ll * (book["propsN"].toInt() / std::max(stepsPerCycle(book), 1) + 1);
}

// The materials of the next step. The amount grows with each cycle, and later cycles need rarer materials as well.
std::vector<std::pair<int, long long>> refiningMaterials(const Json& book) {
    const int cycle = book["propsN"].toInt() / std::max(stepsPerCycle(book), 1);
    const int outer = itemRow(book)["pos"].toInt() == innerSlot ? 0 : 1;
    // In cycle 5 this gives 12 of the first material and 1 of the second, in cycle 6 it gives 14
    // and 2.
    std::vector<std::pair<int, long long>> all = {{innerDigestId + outer, 2 * (cycle + 1)}};
    if (cycle >= firstTruthCycle) all.emplace_back(innerTruthId + outer, cycle - firstTruthCycle + 1);
    return all;
}

// Compendia replace missing materials.
std::vector<Json> availableMaterials(const Account& account, const Json& book) {
    const long long compendia = account.itemCount(compendiumId);
    long long missing = 0;
    std::vector<Json> all;
    const auto add = [&](int item, long long held, long long count) {
        if (count > 0)
            all.push_back(Json::object({{"id", item}, {"t", ItemKind::Material}, {"n1", held}, {"n2", count}}));
    };
    // Here missing counts the compendia already assigned and never exceeds those held. If 12 and 1
    // are needed, 10 and 0 are held and there are 3 compendia, the list is 10 of the first
    // material and 3 compendia. With 2 compendia the second material keeps its full count of 1,
    // which exceeds the 0 held, and so refine refuses.
    for (const auto& [item, count] : refiningMaterials(book)) {
        const long long held = account.itemCount(item), lacks = std::max(0ll, count - held);
        const bool helps = missing + lacks <= compendia;
        if (helps) missing += lacks;
        add(item, held, helps ? count - lacks : count);
    }
    add(compendiumId, compendia, missing);
    return all;
}

Json refine(Account& account, const Json& parameters) {
    Json book = account.findItem(bag, parameters["id"]);
    const bool canBeRefined = refiningRow(book)["Refine"].toInt() > 0;
    if (parameters["op"].toInt() != previewOperation) {
        if (!canBeRefined || book["propsN"].toInt() >= maxCycles * stepsPerCycle(book))
            throw RequestRefused{ErrorCode::BookFullyRefined};
        for (const Json& one : availableMaterials(account, book)) {
            if (one["n1"].toLong() < one["n2"].toLong()) throw RequestRefused{"所需材料不足"};
            account.takeItems(one["id"].toInt(), one["n2"].toLong());
        }
        // The book still has its old propsN here, so the price belongs to the step being made and
        // not to the one after it.
        account.pay("silver", refiningSilver(book));
        changeLineUp(account, [&] { account.changeItem(bag, book["_id"], {{"propsN", book["propsN"].toInt() + 1}}); });
        book = account.findItem(bag, parameters["id"]);
    }
    // After the last step there is no next price, so the reply has 0 silver and no items.
    const bool ends = canBeRefined && book["propsN"].toInt() >= maxCycles * stepsPerCycle(book);
    return Json::object({{"0", ""},
                         {"allow", int(canBeRefined)},
                         {"cnt", book["propsN"].toInt()},
                         {"silver", ends || !canBeRefined ? 0 : refiningSilver(book)},
                         {"items", ends || !canBeRefined ? std::vector<Json>() : availableMaterials(account, book)},
                         {"update", Json::object({{"silver", account["silver"]}})}});
}

}  // namespace

std::vector<Json> bookRates(const Json& book) {
    const Json row = itemRow(book);
    std::vector<Json> rate(4, 0);
    // Properties 31 to 34 go to places 0 to 3, and others are skipped. A value of 50 with an
    // addition of 12 gives 86 at level 3.
    for (int i = 0; i < int(row["arr_nature"].listSize()); ++i)
        if (const int property = row["arr_nature"][i].toInt(); property >= 31 && property <= 34)
            rate[std::size_t(property - 31)] =
                row["arr_value"][i].toInt() + row["arr_addition"][i].toInt() * book["level"].toInt();
    return rate;
}

std::vector<std::pair<int, double>> bookBonuses(const Json& book) {
    std::vector<std::pair<int, double>> all;
    const Json row = refiningRow(book);
    const int steps = stepsPerCycle(book), done = book["propsN"].toInt();
    // Every full cycle raises each property once, and the steps of the unfinished cycle raise the
    // first ones again. With 4 steps per cycle and 9 done, the factors are 3, 2, 2 and 2. Without
    // steps the loop does not run, so nothing is divided by zero.
    for (int i = 0; i < steps && row["Refine"].toInt() > 0; ++i)
        all.push_back({row["arr_nature2"][i].toInt(),
                       row["arr_value2"][i].toDouble() * (done / steps + (i < done % steps ? 1 : 0))});
    // These depend on the level alone, so a book that was never refined gets them too.
    for (int i = 0; i < int(row["arr_nature1"].listSize()); ++i)
        if (book["level"].toInt() >= row["arr_level"][i].toInt())
            all.push_back({row["arr_nature1"][i].toInt(), row["arr_value1"][i].toDouble()});
    return all;
}

std::vector<Json> refiningCosts(const Json& book) {
    std::vector<Json> all;
    // Replays each step with the propsN it had then. The list names the regular materials even
    // where compendia were used instead, and entries of the same item are not merged.
    for (int step = 0; step < book["propsN"].toInt(); ++step) {
        const Json then = book.with({{"propsN", step}});
        all.push_back(itemRecord(Currency::Silver, refiningSilver(then)));
        for (const auto& [item, count] : refiningMaterials(then)) all.push_back(itemRecord(item, count));
    }
    return all;
}

const HandlerRegistration booksHandlers = {{"gong.lvUp", strengthen}, {"gong.propUp", refine}};

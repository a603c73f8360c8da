/*
 * Handles three requests: listing the items the furnace accepts, melting several of them, and
 * resetting one. A table with one row for each kind of item names the bag, the design table and
 * the melting material, and the kind's index runs through nearly every function. furnaceRecord
 * works out for one item whether it may be melted or reset, what a reset costs and what both would
 * return. Melting and resetting build that record again from the account and obey it, so the
 * player gets what the list showed as long as the item hasn't changed.
 */
#include <algorithm>

#include "data/BagItem.h"
#include "data/Price.h"
#include "data/TrainingProgress.h"
#include "standin/Account.h"
#include "standin/Books.h"
#include "standin/DesignTables.h"
#include "standin/Equipment.h"
#include "standin/Hero.h"
#include "standin/Manuals.h"
#include "standin/Pets.h"

// The furnace turns items into materials, or resets them and gives back what was spent on them.
namespace {

struct FurnaceKind {
    BagKind bag;
    const char* table;
    // The id of the item that is given besides silver, and its amount for each star.
    int materialId;
    int materialsPerStar;
};
// Each value is the index of its row in furnaceKinds, and requests and replies use that index plus
// 1. A new kind therefore needs the same position in both lists. Costumes lie in the same bag as
// other equipment, so the bag alone doesn't tell the kind.
enum { Heroes, Equipment, Books, Pets, Costumes, Manuals };
constexpr FurnaceKind furnaceKinds[] = {
    {BagKind::Hero, "data_card_card", 7, 40},        {BagKind::Equipment, "data_item_item", 4011, 2},
    {BagKind::Book, "data_item_item", 10, 6},        {BagKind::Pet, "data_pet_pet", 60, 3},
    {BagKind::Equipment, "data_item_item", 4091, 4}, {BagKind::Manual, "data_miji_miji", 19, 100},
};
constexpr int resetGoldPerStar = 20;
constexpr int silverPerStar = 400;

// Matters only for the equipment bag, which two kinds share: costumes pass for Costumes, and other
// pieces pass for Equipment. For the other bags the first condition already holds.
bool belongsTo(int kind, const Json& item) {
    const bool isCostume = item["type"].toInt() == int(ItemKind::Costume);
    return furnaceKinds[kind].bag != BagKind::Equipment || isCostume == (kind == Costumes);
}

// The item's own star comes first, and the quality from its design row counts only if it has none.
// The result is at least 1, because prices and materials are multiplied by it.
int starsOf(int kind, const Json& item) {
    const Json own = item["star"];
    return std::max(
        (own.isNull() ? designTable(furnaceKinds[kind].table).find(item["resId"])["quality"] : own).toInt(1), 1);
}

// One trace of improvement is enough. A floor counts from 2 on, since a reset puts it back to 1,
// and props count only for the equipment bag.
bool wasImproved(int kind, const Json& item) {
    return item["level"].toInt() > initialItemLevel(furnaceKinds[kind].bag) || item["curExp"].toLong() > 0 ||
           item["cls"].toInt() > 0 || item["floor"].toInt() > 1 || item["propsN"].toInt() > 0 ||
           (furnaceKinds[kind].bag == BagKind::Equipment && item["props"].listSize() > 0);
}

// What resetting an item gives back. It is never more than was spent, so that resetting again and again brings nothing.
std::vector<Json> refundFor(int kind, const Json& item) {
    // Four kinds have their own cost functions. Only books and costumes get past these lines, to
    // be calculated from the running sums in their design tables.
    if (kind == Heroes) return trainingCosts(item);
    if (kind == Pets) return petTrainingCosts(item);
    if (kind == Manuals) return studyCosts(item);
    if (kind == Equipment) return forgingCosts(item);
    const int level = item["level"].toInt(), stars = starsOf(kind, item);
    const auto at = [](const char* table, int id, const char* column, int quality) {
        const Json sums = designTable(table).find(id)[column];
        // Quality 1 reads the first entry, and a quality beyond the end of the list reads the last
        // one. The inner max keeps the upper bound at 1 for an empty list, as std::clamp needs
        // bounds in the right order.
        return sums[std::clamp(quality, 1, std::max(int(sums.listSize()), 1)) - 1].toLong();
    };
    long long spent = 0;
    // Books with one star get no silver back. With 3 stars the factor is 5 * 2 = 10; at level 1
    // both sums are the same and cancel out, so a curExp of 30 gives 300 silver.
    if (kind == Books && stars > 1)
        spent = 5 * (stars - 1) *
                (at("data_kongfu_kongfu", level + 1, "sumexp", stars) - at("data_kongfu_kongfu", 2, "sumexp", stars) +
                 item["curExp"].toLong());
    if (kind == Costumes) spent = at("data_fashionup_fashionup", level, "sumcoin", stars == 5 ? 2 : 1);
    std::vector<Json> all = kind == Books ? refiningCosts(item) : std::vector<Json>();
    // The amount can be 0 here; returnedItems leaves such entries out.
    all.push_back(itemRecord(Currency::Silver, spent));
    return all;
}

// Entries are the same if both id and t match, and then their amounts are added: 5 and 3 of one
// item become a single entry of 8.
void addTo(std::vector<Json>& sum, const Json& gain) {
    const auto same = [&](const Json& one) {
        return one["id"].toInt() == gain["id"].toInt() && one["t"].toInt() == gain["t"].toInt();
    };
    const auto known = std::ranges::find_if(sum, same);
    if (known == sum.end())
        sum.push_back(gain);
    else
        *known = known->with({{"n", (*known)["n"].toLong() + gain["n"].toLong()}});
}

// The items that come out. Melting gives back half of what was spent, and materials. Resetting gives back all of it.
Json returnedItems(int kind, const Json& item, bool melted) {
    std::vector<Json> spent, all;
    // Equal items are joined before they are halved, so rounding down costs at most one piece for
    // each item. Two entries of 3 give 6 / 2 = 3, where halving them singly would give 1 + 1 = 2.
    for (const Json& one : refundFor(kind, item)) addTo(spent, one);
    const int stars = starsOf(kind, item);
    if (melted) {
        // This material and the silver below are not halved. A hero with 3 stars brings 3 * 40 =
        // 120 of item 7 and 3 * 400 = 1200 silver, even if it was never trained.
        all.push_back(itemRecord(furnaceKinds[kind].materialId, furnaceKinds[kind].materialsPerStar * stars));
        all.push_back(itemRecord(Currency::Silver, silverPerStar * stars));
    }
    for (const Json& one : spent)
        if (const long long number = one["n"].toLong() / (melted ? 2 : 1); number > 0)
            addTo(all, one.with({{"n", number}}));
    return all;
}

// The values that the furnace shows. For costumes these are physique, strength, comprehension, and the health and
// attack of their level.
Json shownValues(int kind, const Json& item) {
    if (kind == Books) return item["baseRate"];
    if (kind == Equipment) return pieceValues(item);
    if (kind != Costumes) return item["base"];
    const Json row = designTable(furnaceKinds[kind].table).find(item["resId"]);
    std::vector<Json> base;
    // Each value grows evenly with the level: a start of 100 and an addition of 10 show 130 at
    // level 3.
    for (int i = 0; i < 5; ++i)
        base.push_back(row["arr_value"][i].toLong() + row["arr_addition"][i].toLong() * item["level"].toLong());
    return base;
}

Json furnaceRecord(int kind, const Json& item) {
    // An item can be melted or reset only while it has no position, no support position and no
    // lock. The player's own figure is held back as well, and costumes can be melted but not
    // reset.
    const bool free = item["pos"].toInt() == 0 && item["lock"].toInt() != 1 && item["supportPos"].toInt() == 0;
    const bool own = kind == Heroes && isOwnFigure(item);
    // The record keeps all other fields of the item, and resetItem relies on that when it reads
    // resId and floor from it. The level shown is the floor for items that have one.
    return item.with({{"id", item["_id"]},
                      {"level", item["floor"].toInt(item["level"].toInt())},
                      {"refining", int(free && !own)},
                      {"reborn", int(free && !own && kind != Costumes && wasImproved(kind, item))},
                      {"base", shownValues(kind, item)},
                      {"cost", resetGoldPerStar * starsOf(kind, item)},
                      {"rtn", returnedItems(kind, item, true)},
                      {"rtnReborn", returnedItems(kind, item, false)}});
}

Json listItems(const Account& account) {
    std::vector<Json::Entry> reply{{"0", ""}};
    for (int kind = 0; kind < int(std::size(furnaceKinds)); ++kind) {
        std::vector<Json> entries;
        // The equipment bag is walked twice, once for each of its kinds, and belongsTo sorts the
        // pieces.
        for (const Json& item : account.itemsIn(furnaceKinds[kind].bag))
            if (belongsTo(kind, item)) entries.push_back(furnaceRecord(kind, item));
        reply.push_back({std::to_string(kind + 1), entries});
    }
    return Json::object(reply);
}

int requestedKind(const Json& parameters) {
    // Types out of range are moved to the nearest kind: 0 becomes Heroes, and 9 becomes Manuals.
    return std::clamp(parameters["type"].toInt(), 1, int(std::size(furnaceKinds))) - 1;
}

Json meltItems(Account& account, const Json& parameters) {
    const int kind = requestedKind(parameters);
    std::vector<Json> sum;
    for (const Json& id : parameters["ids"]) {
        const Json entry = furnaceRecord(kind, account.findItem(furnaceKinds[kind].bag, id));
        if (entry["refining"].toInt() != 1) throw RequestRefused{ErrorCode::InvalidParameters, "the item is in use"};
        for (const Json& gain : entry["rtn"]) addTo(sum, gain);
        // The item goes as soon as its gains are in the sum, so the next id is looked up in a bag
        // without it.
        account.removeItems(furnaceKinds[kind].bag, id);
    }
    account.addRewards(sum);
    return Json::object({{"0", ""}, {"1", sum}});
}

Json fullBagsForReset(const Json& bags) {
    return Json::object({{"0", ""}, {"1", Json::array({})}, {"3", bags}});
}
Json resetItem(Account& account, const Json& parameters) {
    const int kind = requestedKind(parameters);
    const BagKind bag = furnaceKinds[kind].bag;
    // Cost and refund are worked out here, before the item changes. From the reset item the refund
    // could no longer be calculated.
    const Json entry = furnaceRecord(kind, account.findItem(bag, parameters["id"]));
    if (entry["reborn"].toInt() != 1) throw RequestRefused{ErrorCode::InvalidParameters, "the item was never improved"};
    account.pay("gold", entry["cost"].toLong());
    account.addRewards(entry["rtnReborn"]);
    // Collects the fields to overwrite. The order matters: the shown values below are calculated
    // from the entry with these fields applied, so level and props must be in the list before
    // them.
    std::vector<Json::Entry> young{{"level", initialItemLevel(bag)}, {"cls", 0}, {"curExp", 0}};
    if (entry.has("floor")) young.push_back({"floor", 1});
    if (bag == BagKind::Book) young.push_back({"propsN", 0});
    if (bag == BagKind::Equipment)
        for (const char* reforging : {"props", "propsWait", "reforgedWith"})
            young.push_back({reforging, Json::array({})});
    const Json first = designTable(furnaceKinds[kind].table).find(entry["resId"]);
    if (bag == BagKind::Equipment)
        young.insert(young.end(), {{"base", pieceValues(entry.with(young))}, {"silver", first["price"]}});
    else if (bag == BagKind::Hero || bag == BagKind::Pet)
        young.push_back({"base", first["base"]});
    // bookRates needs the new level and propsN, which are already in the list.
    if (bag == BagKind::Book) young.push_back({"baseRate", bookRates(entry.with(young))});
    if (bag == BagKind::Pet) young.push_back({"skillLevels", Json::array({})});
    if (bag == BagKind::Hero)
        young.insert(young.end(), {{"star", first["star"][0]},
                                   {"shenIDAry", initialTalents(first)},
                                   {"shenLvAry", Json::array({0, 0, 0})},
                                   {"shenPt", 0}});
    account.changeItem(bag, parameters["id"], young);
    return Json::object({{"0", ""},
                         {"1", entry["rtnReborn"]},
                         {"2", Json::array({furnaceRecord(kind, account.findItem(bag, parameters["id"]))})},
                         {"4", account["gold"]}});
}

}  // namespace

const HandlerRegistration furnaceHandlers = {
    {"furnace.flist", listItems}, {"furnace.furnace", meltItems}, {"furnace.reborn", {resetItem, fullBagsForReset}}};

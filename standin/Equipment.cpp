/*
 * Answers the requests about equipment and costumes, and computes the values that worn pieces add.
 * A handler looks up the piece in the bag, checks the limits, takes the payment, writes the change
 * back and builds the reply; a refusal is thrown as RequestRefused. New levels and applied
 * reforging go through changePiece, which keeps the stored base values in step with the piece.
 * Reforging takes two requests: reforge stores pending changes and applyReforging makes them
 * count. Tempering belongs to the slot of the line-up and not to the piece, so it is stored on the
 * account.
 */
#include "standin/Equipment.h"

#include <algorithm>
#include <cmath>
#include <sstream>

#include "data/OwnedItem.h"
#include "data/Price.h"
#include "standin/DesignTables.h"
#include "standin/LineUp.h"

// Equipment and costumes: strengthening, reforging and tempering.
namespace {

constexpr BagKind bag = BagKind::Equipment;
constexpr int goldItem = 1, silverItem = 2, reforgingStone = 4011, tasselId = 4091, temperingStone = 4088;

double reforgedValue(const Json& piece, const Json& property) {
    for (const Json& bonus : piece["props"])
        if (bonus["idx"].toInt() == property.toInt()) return bonus["val"].toDouble();
    return 0;
}

// The value of a property without reforging, growing linearly with the level: a value of 100 with
// an addition of 12 gives 220 at level 10. The three lists of the item row run in parallel. A
// property that the item lacks gives 0, which pieceValues and wornPieceBonuses use as the sign of
// its absence.
double baseValueAt(const Json& item, const Json& property, int level) {
    for (int i = 0; i < int(item["arr_nature"].listSize()); ++i)
        if (item["arr_nature"][i].toInt() == property.toInt())
            return item["arr_value"][i].toDouble() + item["arr_addition"][i].toDouble() * level;
    return 0;
}

// Writes the entries together with the base values that follow from them. The values are computed
// from the piece as it will be, so level and props must already be among the entries. The result
// is the old piece with the same entries laid over it, so callers can reply without looking it up
// again.
Json changePiece(Account& account, const Json& piece, std::vector<Json::Entry> entries) {
    const std::vector<Json> base = pieceValues(piece.with(entries));
    entries.push_back({"base", base});
    changeLineUp(account, [&] { account.changeItem(bag, piece["_id"], entries); });
    return piece.with(entries);
}

// The price of going from this level to the next, which is why the row of level + 1 is read. The
// star picks one of five columns, and stars outside 1 to 5 use the nearest. The ratio counts in
// ten-thousandths, and adding 5000 rounds to the nearest: 250 at a ratio of 12500 is 312.5 and
// costs 313.
long long strengtheningSilver(const Json& piece, int level) {
    const Json item = itemRow(piece);
    const Json costs = designTable("data_equipen_equipen").find(level + 1)["coin"];
    const long long usual = costs[std::clamp(piece["star"].toInt(), 1, 5) - 1].toLong();
    return (usual * item["ratio"].toLong(10000) + 5000) / 10000;
}

// The levels that one strike brings: usually one, sometimes two or three.
int drawStrengtheningLevels(Account& account) {
    const int blow = account["blows"].toInt() + 1;
    account["blows"] = blow;
    // The outcome follows from the stored count of blows and not from chance. Eleven is tested
    // first, so blow 44 brings three levels although it is also a multiple of 4. In a cycle of 44
    // blows, 4 bring three levels, 10 bring two and 30 bring one.
    return blow % 11 == 0 ? 3 : blow % 4 == 0 ? 2 : 1;
}

// Strikes until the goal is reached or the silver runs out, and writes the piece once at the end.
// The level may not exceed twice the level of the account. Without "auto" the goal is one level
// higher, so a single blow is struck.
Json strengthen(Account& account, const Json& parameters) {
    const Json piece = account.findItem(bag, parameters["id"]);
    const int most = 2 * account["level"].toInt();
    int level = piece["level"].toInt();
    if (level >= most) throw RequestRefused{ErrorCode::EquipmentAtMaxLevel};
    long long paid = 0;
    std::vector<Json> blows;
    const int inARow = designTable("data_config_config").onlyRow()["max_strengthen_num"].toInt();
    const int goal = std::min(most, level + (parameters["auto"].toInt() ? inARow : 1));
    while (level < goal) {
        const long long cost = strengtheningSilver(piece, level);
        // Only later blows stop quietly for lack of silver and keep what was reached. The first
        // one always goes on to pay, so that a request which can do nothing is not answered as a
        // success.
        if (!blows.empty() && account["silver"].toLong() < cost) break;
        account.pay("silver", cost);
        paid += cost;
        // A lucky blow may pass the goal but not the highest level: at 59 of 60 a draw of three
        // brings one. The blow still counts towards the next lucky one.
        const int levels = std::min(drawStrengtheningLevels(account), most - level);
        level += levels;
        blows.push_back(Json::object({{"lv", levels}, {"coin", cost}}));
    }
    account.recordDeed("forge", std::ssize(blows));
    // Half of the silver paid is added to the worth of the piece. sell pays this worth out, and
    // forgingCosts doubles the part above the item's price to get back to what was spent, so the
    // share here and the factor there must change together.
    const long long worth = piece["silver"].toLong() + paid / 2;
    changePiece(account, piece, {{"level", level}, {"silver", worth}});
    return Json::object({{"0", ""}, {"1", blows}, {"2", level}, {"3", account["silver"]}, {"4", worth}});
}

// Five lists of the same length: the ids of the properties, their own values, what reforging adds, and pending changes.
Json reforgingRecord(const Json& piece, std::vector<Json::Entry> more) {
    const Json item = itemRow(piece);
    std::vector<Json> ids, own, bonuses, pending;
    for (int i = 0; i < int(item["arr_xilian"].listSize()); ++i) {
        const Json id = item["arr_xilian"][i];
        ids.push_back(id);
        own.push_back(baseValueAt(item, id, piece["level"].toInt()));
        bonuses.push_back(reforgedValue(piece, id));
        // Pending changes carry no property ids: entry i belongs to entry i of arr_xilian. The
        // applied bonuses in props are found by id instead. reforge and applyReforging rely on the
        // same order.
        pending.push_back(piece["propsWait"][i].toInt());
    }
    more.insert(more.end(), {{"0", ""}, {"1", ids}, {"2", own}, {"3", bonuses}, {"4", pending}});
    return Json::object(more);
}

Json reforgingReply(const Account& account, const Json& parameters) {
    return reforgingRecord(account.findItem(bag, parameters["id"]), {{"5", account.itemCount(reforgingStone)}});
}

// One property during reforging: its present value, its limit, and the change of all tries together.
struct ReforgedProperty {
    double value, limit, change = 0;
    bool isAtLimit() const { return value + change >= limit; }
};

// All tries of one request cost the same. They end early when all properties reach their limit or the player cannot pay
// for another one.
Json reforge(Account& account, const Json& parameters) {
    // Works out all tries in memory first, then checks the stones, pays and stores the sums as
    // pending changes. The props stay as they are until applyReforging. Every request starts from
    // the applied bonuses with a change of 0, so it replaces pending changes that were not
    // applied.
    const Json piece = account.findItem(bag, parameters["id"]), item = itemRow(piece);
    // The change of a property as a share of its limit, by the price of a try.
    constexpr double shares[] = {0.01, 0.025, 0.144};
    const int kind = std::clamp(parameters["t"].toInt(), 1, int(std::size(shares)));
    const Json costs = designTable("data_baptize_baptize").find(kind)["arr_silver"];
    long long most = std::max(parameters["n"].toInt(), 1);
    constexpr int paidWith[] = {silverItem, goldItem, reforgingStone};
    // The entries of paidWith follow the order of the costs: silver, gold, stones. Each currency
    // lowers the number of tries to what it can pay for: 25 stones at 10 a try leave 2. At least
    // one try always remains, so a player who cannot pay for any gets to the checks and payments
    // below.
    for (int i = 0; i < int(std::size(paidWith)); ++i)
        if (const long long cost = costs[i].toLong(); cost > 0)
            most = std::clamp(account.itemCount(paidWith[i]) / cost, 1ll, most);
    std::vector<ReforgedProperty> all;
    // The limit grows by a tenth of the starting value's share for each level: a beginning of 200
    // at level 5 gives 200 * 1.5 * 0.2 = 60.
    for (int i = 0; i < int(item["arr_xilian"].listSize()); ++i)
        all.push_back({reforgedValue(piece, item["arr_xilian"][i]),
                       std::floor(item["arr_beginning"][i].toDouble() * (1 + piece["level"].toInt() / 10.0) * 0.2)});
    int times = 0;
    for (; times < most && !std::ranges::all_of(all, &ReforgedProperty::isAtLimit); ++times) {
        // Every fifth try is a setback, counted over all requests through the stored "reforged".
        // With 8 tries stored, the second try of this request is the tenth and fails.
        const bool fails = (account["reforged"].toInt() + times + 1) % 5 == 0;
        for (ReforgedProperty& one : all) {
            // At a limit of 60 and the third kind, 60 * 0.144 is 8.64, so a try gains 9 and a
            // setback takes 5. The gain is at least 1, or low limits would never be reached.
            const double gain = std::max(1.0, std::round(one.limit * shares[kind - 1])),
                         step = fails ? -std::round(gain / 2) : gain;
            // Keeps value plus change between 0 and the limit: with a value of 50 and a limit of
            // 60, the change stays within -50 and 10. The max keeps the upper bound from falling
            // below the lower one, for which std::clamp is undefined.
            one.change = std::clamp(one.change + step, -one.value, std::max(one.limit - one.value, -one.value));
        }
    }
    // No try was made because all properties are at their limit, or because the item has none to
    // reforge; all_of is true for an empty list as well.
    if (times == 0) throw RequestRefused{"洗炼已达上限"};
    // Has to come before the payments, so that a lack of stones is refused while silver and gold
    // are still untouched.
    if (account.itemCount(reforgingStone) < costs[2].toLong() * times) throw RequestRefused{"洗炼石数量不足"};
    const long long silver = costs[0].toLong() * times, stones = costs[2].toLong() * times;
    account.pay("silver", silver);
    account.pay("gold", costs[1].toLong() * times);
    account.takeItems(reforgingStone, stones);
    account["reforged"] += times;
    std::vector<Json> pending;
    for (const ReforgedProperty& one : all) pending.push_back(one.change);
    // Silver and stones add up over the life of the piece, whether or not the changes are applied,
    // and forgingCosts reads them in this order. Gold is not recorded.
    const Json before = piece["reforgedWith"];
    account.changeItem(bag, parameters["id"],
                       {{"propsWait", pending},
                        {"reforgedWith", Json::array({before[0].toLong() + silver, before[1].toLong() + stones})}});
    // The piece is looked up again because the copy from the start still has the old pending
    // changes.
    return reforgingRecord(
        account.findItem(bag, parameters["id"]),
        {{"5", account["silver"]}, {"6", account["gold"]}, {"7", account.itemCount(reforgingStone)}});
}

// Adds the pending changes to the bonuses and clears them, so that a second request is refused
// instead of adding them twice. A bonus of 10 with a change of -10 disappears from the list, since
// only sums above 0 are kept.
Json applyReforging(Account& account, const Json& parameters) {
    const Json piece = account.findItem(bag, parameters["id"]), item = itemRow(piece);
    if (piece["propsWait"].listSize() == 0)
        throw RequestRefused{ErrorCode::InvalidParameters, "the piece has no pending changes"};
    std::vector<Json> bonuses;
    for (int i = 0; i < int(item["arr_xilian"].listSize()); ++i) {
        const Json id = item["arr_xilian"][i];
        if (const double sum = reforgedValue(piece, id) + piece["propsWait"][i].toDouble(); sum > 0)
            bonuses.push_back(Json::object({{"idx", id}, {"val", sum}}));
    }
    const Json kept = changePiece(account, piece, {{"props", bonuses}, {"propsWait", Json::array({})}});
    return reforgingRecord(kept, {{"5", account["silver"]}, {"6", account["gold"]}});
}

// The ids come as one text separated by commas. Each piece brings its stored worth, which includes
// half of the silver spent on strengthening. Worn pieces are refused.
Json sell(Account& account, const Json& parameters) {
    long long silver = 0;
    std::istringstream ids(parameters["eids"].toString());
    for (std::string id; std::getline(ids, id, ',');) {
        const Json piece = account.findItem(bag, id);
        if (piece["pos"].toInt() > 0) throw RequestRefused{ErrorCode::InvalidParameters, "the piece is worn"};
        silver += piece["silver"].toLong();
        account.removeItems(bag, id);
    }
    account["silver"] += silver;
    return Json::object({{"0", ""}, {"1", Json::array({silver, account["silver"]})}});
}

Json costumesReply(const Account& account) {
    return Json::array({Json::array({}), account.itemCount(tasselId)});
}

Json strengthenCostume(Account& account, const Json& parameters) {
    const Json costume = account.findItem(bag, parameters["id"]);
    // The row of the next level holds the price and the account level it needs. No such row means
    // that the costume is at its highest level, which is refused in the same way as an account
    // level that is too low.
    const Json step = designTable("data_fashionup_fashionup").find(costume["level"].toInt() + 1);
    const int price = itemRow(costume)["quality"].toInt() == 5 ? 1 : 0;
    if (step.isNull() || step["leadlevel"].toInt() > account["level"].toInt())
        throw RequestRefused{ErrorCode::EquipmentAtMaxLevel};
    account.pay("silver", step["coin"][price].toLong());
    account.takeItems(tasselId, step["exp"][price].toLong());
    const Json stronger = changePiece(account, costume, {{"level", costume["level"].toInt() + 1}});
    return Json::array({"", stronger, account["silver"], account.itemCount(tasselId)});
}

// The tempering of one equipment slot, stored as "tempered1.2" by slot of the line-up and slot of the hero.
// The value can be changed if the account can.
decltype(auto) storedTempering(auto& account, const Json& place, int slot) {
    return account.storedValueFor("tempered", fmt::format("{}.{}", place.toInt(), slot));
}

// The level and experience come from the slot in which the piece is worn, so another piece put
// there shows the same tempering.
Json temperingRecord(const Account& account, const Json& place, const Json& piece) {
    const int slot = piece["subpos"].toInt();
    const Json now = storedTempering(account, place, slot);
    return Json::object({{"id", piece["_id"]},
                         {"resId", piece["resId"]},
                         {"pos", slot},
                         {"cls", now["cls"].toInt()},
                         {"exp", now["exp"].toInt()}});
}

Json temperingSlotsReply(const Account& account, const Json& parameters) {
    std::vector<Json> slots;
    for (const Json& piece : account.itemsIn(bag))
        if (piece["pos"].toInt() == parameters["order"].toInt() && piece["subpos"].toInt() <= 4)
            slots.push_back(temperingRecord(account, parameters["order"], piece));
    return Json::object({{"0", ""}, {"equipList", slots}, {"quench", account.itemCount(temperingStone)}});
}

// Several tries in one request. The client has decided which of them raised the level at once, and all are paid.
Json temper(Account& account, const Json& parameters) {
    const int slot = parameters["pos"].toInt(), tries = parameters["qnum"].toInt() + parameters["cnum"].toInt();
    Account::StoredValue now = storedTempering(account, parameters["order"], slot);
    const Json row = designTable("data_equipquench_equipquench").find(slot);
    int level = now["cls"].toInt();
    if (level >= row["limit"].toInt()) throw RequestRefused{ErrorCode::EquipmentAtMaxLevel};
    // The lists of the row are read at the present level, since entry 0 holds what leads from
    // level 0 to 1. All tries are charged at this level, even if one of them raises it.
    account.pay("silver", tries * row["arr_silver"][level].toLong());
    account.takeItems(temperingStone, tries * row["arr_quench"][level].toLong());
    long long experience = now["exp"].toLong() + tries * row["arr_get_exp"][level].toLong();
    // One request raises the level by one at most, and experience beyond the need is dropped: 80
    // plus 3 tries of 10 against a need of 100 gives the next level with 0.
    if (parameters["cnum"].toInt() > 0 || experience >= row["arr_exp"][level].toLong()) {
        ++level;
        experience = 0;
    }
    // Assigning to now writes the stored value of the account. It happens inside changeLineUp
    // because wornPieceBonuses depends on this level.
    changeLineUp(account, [&] { now = Json::object({{"cls", level}, {"exp", experience}}); });
    for (const Json& piece : account.itemsIn(bag))
        if (piece["pos"].toInt() == parameters["order"].toInt() && piece["subpos"].toInt() == slot)
            return Json::object({{"0", ""},
                                 {"equip", temperingRecord(account, parameters["order"], piece)},
                                 {"quench", account.itemCount(temperingStone)},
                                 {"sliver", account["silver"]}});
    throw RequestRefused{ErrorCode::InvalidParameters, "no piece is worn in this slot"};
}

// The mastery levels of one slot, which follow from the lowest piece or book there.
struct MasteryLevels {
    std::vector<Json> pieces, books;
    int tempering, reading, refining;

    MasteryLevels(const Account& account, const Json& place) {
        std::vector<int> stages, levels, refined;
        for (const Json& piece : account.itemsIn(bag))
            if (piece["pos"].toInt() == place.toInt() && piece["subpos"].toInt() <= 4) {
                pieces.push_back(temperingRecord(account, place, piece));
                stages.push_back(pieces.back()["cls"].toInt());
            }
        for (const Json& book : account.itemsIn(BagKind::Book))
            if (book["pos"].toInt() == place.toInt()) {
                const auto steps = designTable("data_refine_refine").find(book["resId"])["arr_nature2"].listSize();
                levels.push_back(book["level"].toInt());
                // Refinement counts single steps, and only full rounds over all properties make a
                // level: 7 steps over 3 properties are level 2. A book without such properties
                // counts as 0, which also avoids dividing by zero.
                refined.push_back(steps > 0 ? book["propsN"].toInt() / int(steps) : 0);
                books.push_back(book.with({{"id", book["_id"]}, {"refLevel", refined.back()}}));
            }
        tempering = reachedLevel(stages, 4, "que_stage", "arr_que_nature");
        reading = reachedLevel(levels, 2, "str_level", "arr_str_nature");
        refining = reachedLevel(refined, 2, "ref_level", "arr_ref_nature");
    }

private:
    // Counts the rows, from the first on, whose need is met by every item. Stages 3, 5, 4 and 6
    // against needs of 1, 3 and 5 reach level 2. An incomplete set reaches 0, whatever its levels.
    // masteryBonuses looks up the row by this count, so the rows must be in order and numbered
    // from 1.
    static int reachedLevel(const std::vector<int>& itemLevels, std::size_t complete, const char* needs,
                            const char* gives) {
        int level = 0;
        for (const Json& row : designTable("data_equipmaster_equipmaster").rows()) {
            const bool ready = std::ranges::all_of(itemLevels, [&](int value) { return value >= row[needs].toInt(); });
            if (itemLevels.size() < complete || row[gives].listSize() == 0 || !ready) break;
            ++level;
        }
        return level;
    }
};

Json masteriesReply(const Account& account, const Json& parameters) {
    const MasteryLevels all(account, parameters["order"]);
    return Json::object({{"0", ""},
                         {"equipList", all.pieces},
                         {"gongList", all.books},
                         {"quenchLevel", all.tempering},
                         {"gongLVLevel", all.reading},
                         {"gongPropLevel", all.refining}});
}

}  // namespace

// One value for each of equipmentBasePropertyIds, in that order, which wornPieceBonuses relies on.
// A property that the item itself lacks stays 0 here even if reforging has added to it.
std::vector<Json> pieceValues(const Json& piece) {
    std::vector<Json> base;
    for (const int property : equipmentBasePropertyIds) {
        const double own = baseValueAt(itemRow(piece), property, piece["level"].toInt());
        base.push_back(own > 0 ? own + reforgedValue(piece, property) : 0);
    }
    return base;
}

// What was spent on the piece, as silver for levels and reforging together and as reforging
// stones. With a price of 1000 and a worth of 1150, the levels have cost 2 * 150 = 300.
std::vector<Json> forgingCosts(const Json& piece) {
    const Json reforged = piece["reforgedWith"];
    const long long levels = 2 * (piece["silver"].toLong() - itemRow(piece)["price"].toLong());
    return {itemRecord(Currency::Silver, levels + reforged[0].toLong()),
            itemRecord(reforgingStone, reforged[1].toLong())};
}

Bonuses wornPieceBonuses(const Account& account, const Json& piece) {
    constexpr const char* columns[] = {"arr_hp", "arr_attack", "arr_defense", "arr_defenseM"};
    const std::vector<Json> base = pieceValues(piece);
    const int slot = piece["subpos"].toInt(), level = storedTempering(account, piece["pos"], slot)["cls"].toInt();
    const Json row = designTable("data_equipquench_equipquench").find(slot);
    Bonuses all;
    for (std::size_t i = 0; i < base.size(); ++i) {
        const int property = equipmentBasePropertyIds[i];
        // Only the first four base properties are raised by tempering, and their order must match
        // the columns. Level 1 uses entry 0, and level 0 adds nothing.
        const double more = level > 0 && i < std::size(columns) ? row[columns[i]][level - 1].toDouble() : 0;
        // The addition counts in ten-thousandths and the result is rounded up: 333 with 500 more
        // is 349.65 and becomes 350.
        const double own = std::ceil(base[i].toDouble() * (10000 + more) / 10000);
        // A base value of 0 may hide a bonus from reforging, which pieceValues leaves out, so it
        // is fetched here and added without tempering.
        all.emplace_back(property, own > 0 ? own : reforgedValue(piece, property));
    }
    return all;
}

Bonuses masteryBonuses(const Account& account, int lineUpSlot) {
    const MasteryLevels masteries(account, lineUpSlot);
    Bonuses all;
    // The three masteries can be at different levels, so each looks up its own row. The short name
    // picks the columns: "que" reads arr_que_nature for the properties and arr_que_value for their
    // amounts.
    for (const auto& [level, which] :
         {std::pair(masteries.tempering, "que"), {masteries.reading, "str"}, {masteries.refining, "ref"}}) {
        const Json row = designTable("data_equipmaster_equipmaster").find(level);
        const Json properties = row[fmt::format("arr_{}_nature", which)];
        for (int i = 0; i < int(properties.listSize()); ++i)
            all.emplace_back(properties[i].toInt(), row[fmt::format("arr_{}_value", which)][i].toDouble());
    }
    return all;
}

int usedSlots(const Json& items) {
    return int(
        std::ranges::count_if(items, [](const Json& item) { return item["type"].toInt() != int(ItemKind::Costume); }));
}

Json temperingReply(const Account& account, int lineUpSlot) {
    std::vector<Json> slots;
    for (int slot = 1; slot <= 4; ++slot)
        if (const int level = storedTempering(account, lineUpSlot, slot)["cls"].toInt(); level > 0)
            slots.push_back(Json::object({{"pos", slot}, {"cls", level}}));
    return slots;
}

const StoredNamesRegistration equipmentStoredNames = {"tempered", "reforged", "blows"};
const HandlerRegistration equipmentHandlers = {{"equip.lvUp", strengthen},
                                               {"equip.propState", reforgingReply},
                                               {"equip.prop", reforge},
                                               {"equip.propRepl", applyReforging},
                                               {"equip.sell", sell},
                                               {"fashion.listFashion", costumesReply},
                                               {"fashion.lvUp", strengthenCostume},
                                               {"quench.view", temperingSlotsReply},
                                               {"quench.quench", temper},
                                               {"quench.master", masteriesReply}};

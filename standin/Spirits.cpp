/*
 * Lets players gather spirits, turn them into experience, buy pills with it and feed spirits to
 * one another. Both ways of gathering draw through `drawSpirit`, which reads the level from
 * "spiritWay", seeds its chance with the count in "spiritsDrawn" and stores the level for the next
 * draw. Converted spirits never enter the bag; their worth collects in "spareSpirits", which
 * `buyPills` spends. Space and payment come before the draws, since each draw changes the account.
 */
#include <random>

#include "standin/Account.h"
#include "standin/DesignTables.h"
#include "standin/LineUp.h"
#include "standin/Unlocks.h"

// Spirits are gathered on five levels with rising quality. After each one the level rises by chance, or returns to the
// first. Spirits can be fed to others or turned into experience, which buys pills.
namespace {

constexpr BagKind bag = BagKind::Spirit;
// `pillId` is the item that `raiseGatheringLevel` uses up, while `soldPillId` is the one that
// `buyPills` puts into the spirit bag.
constexpr int levelCount = 5, paidLevel = 4, pillId = 56, soldPillId = 3041;
// The first two are values of `t` in the request, not numbers of draws: 3 asks for ten spirits.
constexpr int singleDraw = 1, tenDraws = 3, convertCount = 50;
constexpr long long experiencePerPill = 1000;

// This falls below 0 if the bag holds more than its places, so callers compare with "less than"
// and not with 0.
int freeSlots(const Account& account) {
    return account.capacityReply(bag)["places"].toInt() - int(account.itemsIn(bag).listSize());
}

// An account that has never gathered starts on level 1. A rise from level 5 stores 6, which is
// read as 5 here, so the highest level can be kept.
int gatheringLevel(const Account& account) {
    return std::clamp(account["spiritWay"].toInt(1), 1, levelCount);
}

Json levelRow(const char* table, const Account& account) {
    return designTable(table).find(gatheringLevel(account));
}

// Draws a spirit. The sequence is the same for each account, so that scripts can rely on it. The first spirit can
// always be worn, because the tutorial needs that.
int drawSpirit(Account& account) {
    // The count is the only source of chance: the first draw has the seed 7924, the second 15843.
    // The same count on the same level with the same tables gives the same spirit.
    const long long drawn = account["spiritsDrawn"].toLong() + 1;
    const bool first = drawn == 1;
    account["spiritsDrawn"] = drawn;
    std::mt19937 chance{unsigned(drawn * 7919 + 5)};
    // Returns 0 to `most` - 1. The standard fixes the numbers of `mt19937` but not those of its
    // distributions, so the plain remainder keeps the sequence equal on all platforms.
    const auto upTo = [&](int most) { return int(chance() % unsigned(most)); };
    const Json qualities = levelRow("data_juyuan_juyuan", account)["arr_quality"];
    // Seven draws in ten take the first quality of the level, the others the second, as does the
    // very first draw. `upTo` stands before `first` so that it uses up a number in either case; a
    // change in the order of these calls changes all that follows.
    const int quality = qualities[upTo(10) < 7 && !first ? 0 : 1].toInt();
    std::vector<int> candidates;
    for (const Json& item : designTable("data_item_item").rows())
        if (item["type"].toInt() == int(ItemKind::Spirit) && item["quality"].toInt() == quality &&
            (!first || item["arr_nature"].listSize() > 0))
            candidates.push_back(item["id"].toInt());
    // `prob` counts in ten-thousandths: 2500 is a chance of one in four. It must be read before
    // "spiritWay" changes, or it would be that of the next level.
    const bool rises = upTo(10000) < levelRow("data_collect_collect", account)["prob"].toInt();
    account["spiritWay"] = rises ? gatheringLevel(account) + 1 : 1;
    return candidates[std::size_t(upTo(int(candidates.size())))];
}

// The last entry of the bag is taken for the new spirit, which holds only as long as rewards are
// added at the end.
Json addSpirit(Account& account, int item) {
    account.addRewards(Json::object({{"t", int(ItemKind::Spirit)}, {"id", item}}));
    const Json all = account.itemsIn(bag);
    return all[int(all.listSize()) - 1];
}

Json gatherSpirits(Account& account, const Json& parameters) {
    std::vector<Json> won;
    // Without `t` nothing is drawn or paid, and the reply only tells the present state.
    if (parameters.has("t")) {
        const int kind = parameters["t"].toInt(), number = kind == tenDraws ? 10 : 1;
        if (kind != singleDraw && kind != tenDraws) throw RequestRefused{};
        if (kind == tenDraws && !isFeatureOpen(account, Feature::GatherTenSpirits)) throw RequestRefused{};
        if (freeSlots(account) < number)
            throw RequestRefused{kind == tenDraws ? ErrorCode::NoSpaceForTenSpirits : ErrorCode::NoSpaceForSpirits};
        // Ten draws have a fixed price, but a single one costs what its level demands, so it must
        // be paid before the draw moves the level.
        account.pay("silver", kind == tenDraws ? designTable("data_config_config").onlyRow()["collTenSilver"].toLong()
                                               : levelRow("data_collect_collect", account)["price"].toLong());
        for (int i = 0; i < number; ++i) won.push_back(addSpirit(account, drawSpirit(account)));
        account.recordDeed("gather", number);
    }
    return Json::object({{"0", ""},
                         {"1", won},
                         {"2", gatheringLevel(account)},
                         {"3", account["silver"]},
                         {"4", account.itemCount(pillId)},
                         {"5", account["gold"]}});
}

// Jumps straight to level 4, and is refused on levels 4 and 5. A pill is used first; gold is taken
// only if there is none.
Json raiseGatheringLevel(Account& account) {
    if (gatheringLevel(account) >= paidLevel) throw RequestRefused{ErrorCode::GatheringLevelIsHigh};
    if (account.itemCount(pillId) > 0)
        account.takeItems(pillId, 1);
    else
        account.pay("gold", designTable("data_config_config").onlyRow()["juYuanGold"].toLong());
    account["spiritWay"] = paidLevel;
    return Json::object({{"0", ""}, {"1", paidLevel}, {"2", account["gold"]}, {"3", account.itemCount(pillId)}});
}

// Gathers up to fifty spirits, as long as the bag has space for those that are kept.
Json gatherAndConvert(Account& account, const Json& parameters) {
    if (!isFeatureOpen(account, Feature::ConvertSpirits)) throw RequestRefused{ErrorCode::SpiritConversionNotOpen};
    if (parameters["ids"].listSize() == 0) throw RequestRefused{ErrorCode::NoSpiritQualityChosen};
    for (const Json& quality : parameters["ids"])
        if (quality.toInt() != 4 && quality.toInt() != 5) throw RequestRefused{};
    if (freeSlots(account) < 1) throw RequestRefused{ErrorCode::NoSpaceForSpirits};
    // A whole-number division: 1005 for ten makes 100 for each.
    const long long price = designTable("data_config_config").onlyRow()["collTenSilver"].toLong() / 10;
    account.pay("silver", price * convertCount);
    std::vector<Json> kept, rest;
    for (int i = 0; i < convertCount; ++i) {
        // Only kept spirits take a slot, so the space is checked anew before each draw. All fifty
        // were paid in advance, and those not drawn are refunded: at a price of 100, stopping at
        // `i` = 30 returns 2000.
        if (freeSlots(account) < 1) {
            account["silver"] += price * (convertCount - i);
            break;
        }
        const int item = drawSpirit(account);
        const Json row = designTable("data_item_item").find(item);
        if (isAmong(parameters["ids"], row["quality"])) {
            kept.push_back(addSpirit(account, item));
            continue;
        }
        // A converted spirit has no entry in the bag and so no id of its own. The loop's number
        // makes one that is unique within the reply.
        rest.push_back(Json::object({{"_id", fmt::format("spent{}", i)}, {"resId", item}, {"level", 0}}));
        account["spareSpirits"] += row["price"].toLong();
    }
    account.recordDeed("gather", std::ssize(kept) + std::ssize(rest));
    return Json::object({{"0", account["spareSpirits"].toLong()},
                         {"1", Json::object({{"need", kept}, {"consume", rest}})},
                         {"2", gatheringLevel(account)},
                         {"3", account["silver"]}});
}

Json buyPills(Account& account, const Json& parameters) {
    const int count = parameters["count"].toInt();
    if (count < 1) throw RequestRefused{};
    // `experiencePerPill` is a `long long`, so the product does not overflow an `int` for large
    // counts.
    if (account["spareSpirits"].toLong() < count * experiencePerPill) throw RequestRefused{ErrorCode::NotEnoughItems};
    if (freeSlots(account) < count) throw RequestRefused{ErrorCode::NoSpaceForSpirits};
    account["spareSpirits"] -= count * experiencePerPill;
    std::vector<Json> pills;
    for (int i = 0; i < count; ++i) pills.push_back(addSpirit(account, soldPillId));
    return Json::object({{"0", account["spareSpirits"].toLong()}, {"1", pills}});
}

// Rows start at 1 for level 0, and the column holds one entry for each quality, starting at 1 as
// well. Level 0 and quality 3 read entry 2 of row 1.
long long experienceAt(const char* column, const Json& spirit, int level) {
    return designTable("data_soul_soul").find(level + 1)[column][itemRow(spirit)["quality"].toInt() - 1].toLong();
}

Json feedSpirits(Account& account, const Json& parameters) {
    const Json spirit = account.findItem(bag, parameters["id"]), row = itemRow(spirit);
    const int highest = maxLevelOf(LevelLimit::Spirit);
    int level = spirit["level"].toInt();
    if (row["arr_nature"].listSize() == 0 || parameters["ids"].listSize() == 0 || level >= highest)
        throw RequestRefused{};
    long long experience = spirit["curExp"].toLong();
    for (const Json& id : parameters["ids"]) {
        const Json food = account.findItem(bag, id);
        // Refuses food that has a position, the growing spirit itself and any of a higher quality
        // than it.
        if (food["pos"].toInt() > 0 || food["_id"].toString() == spirit["_id"].toString() ||
            itemRow(food)["quality"].toInt() > row["quality"].toInt())
            throw RequestRefused{ErrorCode::InvalidParameters, "this spirit cannot be used up"};
        // Food yields its basic price, the sum for the levels it has reached and its unused
        // experience: 10 + 40 + 5 make 55.
        experience += itemRow(food)["price"].toLong() + experienceAt("arr_sumexp", food, food["level"].toInt()) +
                      food["curExp"].toLong();
        account.removeItems(bag, id);
    }
    // With 250 experience and steps of 100 and 120, the spirit rises two levels and keeps 30. On
    // the highest level the rest stays in `curExp`.
    for (; level < highest && experience >= experienceAt("arr_exp", spirit, level); ++level)
        experience -= experienceAt("arr_exp", spirit, level);
    // Each value grows evenly from its start: 20 with an addition of 5 is 35 on level 3.
    std::vector<Json> props;
    for (int i = 0; i < int(row["arr_nature"].listSize()); ++i)
        props.push_back(Json::object({{"idx", row["arr_nature"][i]},
                                      {"val", row["arr_value"][i].toInt() + row["arr_addition"][i].toInt() * level}}));
    const std::vector<Json::Entry> now = {{"level", level}, {"curExp", experience}, {"props", props}};
    // The same entries are stored and sent, so the client shows what the account holds.
    changeLineUp(account, [&] { account.changeItem(bag, parameters["id"], now); });
    return Json::object({{"0", ""}, {"1", Json::object(now)}});
}

}  // namespace

const StoredNamesRegistration spiritsStoredNames = {"spareSpirits", "spiritWay", "spiritsDrawn"};
const HandlerRegistration spiritsHandlers = {{"yuan.collect", gatherSpirits},
                                             {"yuan.useItem", raiseGatheringLevel},
                                             {"yuan.exchangeExp", gatherAndConvert},
                                             {"yuan.exchangeItem", buyPills},
                                             {"yuan.lvUp", feedSpirits}};

/*
 * Lets members produce goods in the guild's workshop for time and gold, spend contribution in its
 * shop, and take a weekly gift and a meal at the feast. Progress is kept as end times and counters
 * in the stored values of the account and the guild, which requests compare with the present time.
 * A run of the workshop goes from start to collect, which workshop, finish and workTime call. A
 * feast begins in startFeast, called by hold or, at a chosen time, by simulateNpcs, and take
 * records who has eaten. setOpening stores that time.
 */
#include <algorithm>

#include "data/OptionalColumns.h"
#include "standin/BossFight.h"
#include "standin/Design.h"
#include "standin/Guild.h"
#include "standin/Welfare.h"

// What the buildings of a guild offer to members: the workshop, the shop, the weekly gift and the feast.
namespace {

const OptionalColumns someFeasts{"data_union_fuli_union_fuli", {"rewardTypes", "rewardIds", "rewardNums"}};

using enum GuildBuilding;

// The value refused always comes with a text for the player; the other codes are sent alone.
constexpr int refused = 0, noRuns = 2900027, tooFewGiven = 2900030, locked = 2900031, noFunds = 2900015;
// Two runs a day are free and three more cost 20, 40 and 60 gold.
constexpr int freeRuns = 2, mostRuns = 5, priceOfRun = 20;
constexpr long long normalSeconds = 7200, fastSeconds = 1800, feastSeconds = 7200, stockSeconds = 21600;
// The client sends and receives these values as overtimeflag, so Fast must stay 0 and Normal 1.
enum Pace { Fast, Normal };

Json reply(const std::vector<Json::Entry>& entries) {
    return Json::object({{"err", ""}, {"rtnObj", Json::object(entries)}});
}

long long yieldOf(GuildAccount& guild, int line, int pace) {
    const long long level = std::max(1, guild.level(Workshop));
    return (line == 1 ? 60 : 8000) * (level + 4) / 5 * (pace == Fast ? 2 : 1);
}

int runs(Account& account) {
    return account.todaysValue("workshopRuns").toInt();
}

// The callers pass the field names, because their replies name the same values differently. After
// three runs there are no free ones, two to buy and a price of 20 * 2 = 40, which is what start
// will charge next.
std::vector<Json::Entry> tries(Account& account, const char* more, const char* price) {
    const int paid = std::max(0, runs(account) - freeRuns);
    return {{"freeCount", std::max(0, freeRuns - runs(account))},
            {more, mostRuns - freeRuns - paid},
            {price, priceOfRun * (paid + 1)}};
}

// Pays out the stored work and clears it. The amount follows from the level of the workshop at
// this moment, not at the start. Callers must check works first, because the line and the pace
// come from the stored value.
std::vector<Json> collect(Account& account, GuildAccount& guild) {
    const Json work = account["guildWork"];
    const Json row = designTable("data_union_gongfang_union_gongfang").find(work["line"]);
    const std::vector<Json> gains = {
        itemRecord(row["type"], row["itemid"], yieldOf(guild, work["line"].toInt(), work["pace"].toInt()))};
    addOrSetAside(account, gains);
    account["guildWork"] = Json();
    return gains;
}

// True also for work that is finished but not yet collected, so start refuses until collect has
// run.
bool works(Account& account) {
    return account["guildWork"].has("until");
}

long long workLeft(Account& account) {
    return std::max(0ll, account["guildWork"]["until"].toLong() - nowSeconds());
}

Json workshop(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    std::vector<Json> gains;
    // Finished work is collected before the reply is built, so that isWork and the line already
    // show an empty workshop.
    if (works(account) && workLeft(account) == 0) gains = collect(account, guild);
    std::vector<Json::Entry> entries = tries(account, "extNum", "extGoldNum");
    entries.insert(entries.end(), {{"workShopLevel", guild.level(Workshop)},
                                   {"currentUnionMoney", guild["funds"]},
                                   {"gold", account["gold"]},
                                   {"typeList", workshopRecipes(guild)},
                                   {"isWork", works(account) ? 0 : 1},
                                   {"workType", account["guildWork"]["line"].toInt()},
                                   {"overtimeflag", account["guildWork"]["pace"].toInt()},
                                   {"surplusTime", workLeft(account)},
                                   {"rewardList", gains}});
    return reply(entries);
}

Json start(Account& account, const Json& asked) {
    GuildAccount guild = ownGuildOf(account);
    const Json row = designTable("data_union_gongfang_union_gongfang").find(asked["worktype"]);
    if (works(account)) throw RequestRefused{refused, "作坊正在生产"};
    if (row.isNull() || guild.level(Workshop) < row["level"].toInt()) throw RequestRefused{refused, "作坊等级不足"};
    if (runs(account) >= mostRuns) throw RequestRefused{noRuns};
    const int pace = asked["overtimeflag"].toInt();
    // Uses the count before this run: with three runs done, the fourth costs 20 * (3 - 2 + 1) =
    // 40.
    if (runs(account) >= freeRuns) account.pay("gold", priceOfRun * (runs(account) - freeRuns + 1));
    if (pace == Fast) account.pay("gold", row["fast_build_gold"].toLong());
    account.todaysValue("workshopRuns") = runs(account) + 1;
    const long long takes = pace == Fast ? fastSeconds : normalSeconds;
    account["guildWork"] = Json::object({{"line", row["id"]}, {"pace", pace}, {"until", nowSeconds() + takes}});
    std::vector<Json::Entry> entries = tries(account, "extCount", "extCostGold");
    entries.insert(entries.end(), {{"surplusTime", takes}, {"surplusGold", account["gold"]}});
    return reply(entries);
}

Json finish(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    if (!works(account)) throw RequestRefused{refused, "没有进行中的生产"};
    const Json row = designTable("data_union_gongfang_union_gongfang").find(account["guildWork"]["line"]);
    // The price does not depend on the time left, and work whose time is up costs nothing. The
    // payment comes before collect, so if pay throws, the work goes on.
    if (workLeft(account) > 0) account.pay("gold", row["end_cost_gold"].toLong());
    const std::vector<Json> gains = collect(account, guild);
    return reply({{"gold", account["gold"]}, {"rewardList", gains}});
}

Json workTime(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    // Up to two seconds early counts as finished, so a client whose countdown runs slightly ahead
    // still gets its products. isOver is 1 while the work goes on.
    if (works(account) && workLeft(account) > 2) return reply({{"isOver", 1}, {"leftTime", workLeft(account)}});
    return reply({{"isOver", 0},
                  {"leftTime", 0},
                  {"rewardList", works(account) ? collect(account, guild) : std::vector<Json>()}});
}

constexpr int offered = 4, forTheGuild = 5;

// The guild's shop has goods, which need a level of the shop, and treasures, which change every few hours and are
// limited for all members together.
bool isTreasure(const Json& ware) {
    // Treasures are the rows that need no shop level, so the level check in exchange concerns
    // goods only.
    return ware["level"].toInt() == 0;
}

enum Kind { Goods, Treasures };
std::vector<Json> waresOf(Kind kind) {
    std::vector<Json> all;
    for (const Json& row : designTable("data_guildshop").rows())
        if (isTreasure(row) == (kind == Treasures)) all.push_back(row);
    return all;
}

long long stock() {
    // Numbers the periods of six hours; all guilds change their treasures at the same moment. At
    // 50000 seconds it is 2, and from 64800 on 3.
    return nowSeconds() / stockSeconds;
}

// How many of the present treasures members have bought, by id.
Account::StoredValue takenBy(GuildAccount& guild) {
    Account::StoredValue all = guild["treasures"];
    // The assignment writes to the guild, so the first look in a new period drops the counts of
    // the old one.
    if (all["stock"].toLong() != stock()) all = Json::object({{"stock", stock()}});
    return all;
}

int leftFor(GuildAccount& guild, const Json& treasure) {
    return forTheGuild - takenBy(guild)[treasure["id"].toString()].toInt();
}

std::string keyOf(const Json& ware) {
    const std::string id = ware["id"].toString();
    // Treasures carry the period in their key, such as 90000.12, so that each period counts from
    // zero; goods use the id alone.
    return isTreasure(ware) ? fmt::format("{}.{}", stock(), id) : id;
}

Account::StoredValue takenBy(Account& account, const Json& ware) {
    return ware["daily"].toBool() ? account.todaysValue("guildWares") : account["guildWares"];
}

int leftFor(Account& account, const Json& ware) {
    return ware["most"].toInt() - takenBy(account, ware)[keyOf(ware)].toInt();
}

// The field exchange tells what is left for the whole guild with treasures and for the player with
// goods, while hasBuy always follows the player's own limit.
Json listed(Account& account, const Json& ware) {
    const int left = leftFor(account, ware);
    GuildAccount guild = ownGuildOf(account);
    return Json::object({{"id", ware["id"]},
                         {"itemId", ware["item"]},
                         {"type", ware["type"]},
                         {"cost", ware["price"]},
                         {"exchange", isTreasure(ware) ? leftFor(guild, ware) : left},
                         {"num", ware["num"]},
                         {"had", account.itemCount(ItemKind(ware["type"].toInt()), ware["item"].toInt())},
                         {"hasBuy", left > 0 ? 1 : 0},
                         {"openLevel", ware["level"]},
                         {"exchangeType", ware["daily"].toBool() ? 1 : 2}});
}

std::vector<Json> onSale() {
    const std::vector<Json> treasures = waresOf(Treasures);
    std::vector<Json> now;
    // Walks around the list of treasures in steps of three for four places, so the last treasure
    // of a period is the first of the next. With ten treasures, period 7 offers the places 1 to 4
    // and period 8 the places 4 to 7, counted from 0. The table needs at least one treasure, since
    // their number is the divisor.
    for (int i = 0; i < offered; ++i) now.push_back(treasures[std::size_t(stock() * 3 + i) % treasures.size()]);
    return now;
}

std::vector<Json> listed(Account& account, const std::vector<Json>& wares) {
    std::vector<Json> told;
    for (const Json& ware : wares) told.push_back(listed(account, ware));
    return told;
}

std::vector<Json> treasuresFor(Account& account) {
    return listed(account, onSale());
}

std::vector<Json> goodsFor(Account& account) {
    return listed(account, waresOf(Goods));
}

Json shopTime(Account& account) {
    return reply({{"leftTime", (stock() + 1) * stockSeconds - nowSeconds()}, {"shopListA", treasuresFor(account)}});
}

Json wares(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    return reply({{"surplusTime", (stock() + 1) * stockSeconds - nowSeconds()},
                  {"lastContribute", account["contribution"].toLong()},
                  {"shopLevel", guild.level(GuildBuilding::Shop)},
                  {"unionCurrentMoney", guild["funds"]},
                  {"jopType", account["guildJob"]},
                  {"shopListA", treasuresFor(account)},
                  {"shopListB", goodsFor(account)}});
}

Json fullForWares(const Json& bags) {
    return reply({{"isrefresh", 0}, {"checkBagList", bags}});
}
Json exchange(Account& account, const Json& asked) {
    GuildAccount guild = ownGuildOf(account);
    const bool treasure = asked["type"].toInt() == 1;
    const std::vector<Json> there = treasure ? onSale() : waresOf(Goods);
    const auto found = std::ranges::find(there, asked["id"].toInt(), [](const Json& one) { return one["id"].toInt(); });
    const int number = asked["count"].toInt(1);
    // A treasure that has left the offer since the client loaded it ends here. The client then
    // gets the present lists with isrefresh 1 instead of a refusal.
    if (found == there.end())
        return reply({{"isrefresh", 1}, {"shopListA", treasuresFor(account)}, {"shopListB", goodsFor(account)}});
    const Json& ware = *found;
    if (guild.level(GuildBuilding::Shop) < ware["level"].toInt()) throw RequestRefused{locked};
    // The lower bound matters as well: a negative number would make the costs negative and add
    // contribution.
    if (number < 1 || number > leftFor(account, ware) || (treasure && leftFor(guild, ware) < 1))
        throw RequestRefused{refused, "兑换次数不足"};
    const long long costs = ware["price"].toLong() * number;
    if (account["contribution"].toLong() < costs) throw RequestRefused{tooFewGiven};
    account["contribution"] = account["contribution"].toLong() - costs;
    Account::StoredValue kept = takenBy(account, ware);
    // The call of with gives a changed copy in which the counts of other wares stay, and the
    // assignment through kept stores it.
    kept = kept.with({{keyOf(ware), kept[keyOf(ware)].toInt() + number}});
    if (treasure) {
        const std::string id = ware["id"].toString();
        Account::StoredValue sold = takenBy(guild);
        sold = sold.with({{id, sold[id].toInt() + 1}});
    }
    account.addRewards(itemRecordFromRow(ware, number));
    return reply({{"isrefresh", 0},
                  {"lastContribute", account["contribution"]},
                  {"leftNum", leftFor(account, ware)},
                  {"hadNum", account.itemCount(ItemKind(ware["type"].toInt()), ware["item"].toInt())},
                  {"shopListA", treasuresFor(account)}});
}

constexpr int weekly = 1, feast = 2, costOfWeekly = 500, costOfFeast = 500, stamina = 30, energy = 10;
enum State { Open, NotOpen, Over };

// Counted in dates: who joined on day 100 can take the gift from day 105 on. The refusal text in
// take repeats the 5.
constexpr int daysBeforeGift = 5;

// The required level: of the player for the weekly gift, of the main hall for the feast.
int levelFor(int which) {
    return designTable("data_union_fuli_union_fuli").find(which)["level"].toInt();
}

int feastState(GuildAccount& guild) {
    // Checked before the day, so a feast that began at 23:00 stays open after midnight until 1:00,
    // although feastDay is then yesterday's.
    if (guild["feastUntil"].toLong() > nowSeconds()) return Open;
    return guild["feastDay"].toLong() == currentDay() ? Over : NotOpen;
}

// Whether the player has eaten at the latest feast.
bool hasEaten(Account& account, GuildAccount& guild) {
    // The end time identifies a feast, and take copies it into the account. The test for NotOpen
    // keeps a player from counting as fed when there has been no feast and neither value is set.
    return feastState(guild) != NotOpen && account["feast"].toLong() == guild["feastUntil"].toLong();
}

Json welfare(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    simulateNpcs(guild);
    const int autoTime = guild["feastAutoTime"].toInt(-1);
    const auto entry = [=](int id, bool taken, int state, long long left, int cost) {
        return Json::object({{"id", id},
                             {"isGet", taken ? 0 : 1},
                             {"isOpen", state},
                             {"leftTime", left},
                             {"costNum", cost},
                             {"addPhy", stamina},
                             {"addRes", energy},
                             {"canSetup", int(id == feast && autoTime >= 0)},
                             {"autoTime", autoTime}});
    };
    return reply(
        {{"unionCurrentMoney", guild["funds"]},
         {"lastContribute", account["contribution"].toLong()},
         {"jopType", account["guildJob"]},
         {"welfList",
          Json::array({entry(weekly, account["guildGiftWeek"].toLong() == currentWeek(), Open, 0, costOfWeekly),
                       entry(feast, hasEaten(account, guild), feastState(guild),
                             std::max(0ll, guild["feastUntil"].toLong() - nowSeconds()), costOfFeast)})}});
}

Json take(Account& account, const Json& asked) {
    GuildAccount guild = ownGuildOf(account);
    std::vector<Json> gains;
    if (asked["id"].toInt() == weekly) {
        if (account["guildGiftWeek"].toLong() == currentWeek()) throw RequestRefused{refused, "本周已领取"};
        if (account["level"].toInt() < levelFor(weekly) ||
            currentDay() - account["guildSince"].toLong() < daysBeforeGift)
            throw RequestRefused{refused, "入帮满5天且达到30级方可领取"};
        if (account["contribution"].toLong() < costOfWeekly) throw RequestRefused{2900014};
        account["contribution"] = account["contribution"].toLong() - costOfWeekly;
        account["guildGiftWeek"] = currentWeek();
        gains = rewardsFromRow(designTable("data_union_fuli_union_fuli").find(weekly), rewardColumns);
    } else {
        if (feastState(guild) != Open || hasEaten(account, guild)) throw RequestRefused{refused, "烧烤大会已结束"};
        account["feast"] = guild["feastUntil"];
        gains = {itemRecord(7, 3, stamina), itemRecord(7, 4, energy)};
    }
    account.addRewards(gains);
    return reply({{"gift", account["contribution"]}, {"rewardList", gains}});
}

// The checks repeat those of startFeast, which returns without a word, so that the player learns
// the reason and the log gets no entry for a feast that was not held.
Json hold(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    requirePost(account, GuildPost::Deputy);
    if (feastState(guild) != NotOpen) throw RequestRefused{refused, "今日已举办过烧烤大会"};
    if (guild.level(MainHall) < levelFor(feast)) throw RequestRefused{refused, "聚义厅达到2级方可举办烧烤大会"};
    if (guild["funds"].toLong() < costOfFeast) throw RequestRefused{noFunds};
    startFeast(guild, nowSeconds());
    guild.addLogEntry(account, GuildAccount::LogEvent::Feast, {account["name"]});
    return reply({{"unionCurrentMoney", guild["funds"]}, {"surplusTime", feastSeconds}});
}

Json feastTime(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    const long long left = guild["feastUntil"].toLong() - nowSeconds();
    return reply({{"isOver", left > 2 ? 1 : 0}, {"leftTime", std::max(0ll, left)}});
}

// Events that guilds can let begin at a chosen time each day.
struct Opening {
    int id;
    const char* name;
    StoredName key;
};
constexpr Opening openings[] = {{1, "烧烤大会", "feastAutoTime"}, {2, "青龙堂", "bossAutoTime"}};

Json listed(GuildAccount& guild, Account& account, const Opening& one) {
    const int time = guild[one.key].toInt(-1);
    const bool begun = one.id == 1 ? feastState(guild) != NotOpen : guildBossStateOf(account) != 1;
    return Json::object({{"activityId", one.id},
                         {"activityTypeId", one.id},
                         {"name", one.name},
                         {"setUp", int(time >= 0)},
                         {"autoTime", time},
                         {"activityStatus", begun ? 2 : 1}});
}

Json openingTimes(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    std::vector<Json> all;
    for (const Opening& one : openings) all.push_back(listed(guild, account, one));
    return Json::object({{"err", ""}, {"rtnObj", all}});
}

// The time is in minutes of the day, 0 to 1439, and -1 means none. The value is written only after
// the range check.
Json setOpening(Account& account, const Json& id, int time) {
    GuildAccount guild = ownGuildOf(account);
    requirePost(account, GuildPost::Deputy);
    const auto one = std::ranges::find(openings, id.toInt(), &Opening::id);
    if (one == std::end(openings) || time < -1 || time >= 24 * 60) throw RequestRefused{refused, "时间有误"};
    guild[one->key] = time;
    // At 12:00, which is second 43200, minute 700 is past and counts from tomorrow, while minute
    // 730 still counts today. Without this, simulateNpcs would start a feast whose time has partly
    // gone.
    if (one->id == 1)
        // A time that has already passed today counts from tomorrow on.
        guild["feastAutoFrom"] = currentDay() + (time * 60 <= secondOfDay());
    return Json::object({{"err", ""}, {"rtnObj", listed(guild, account, *one)}});
}

Json setTime(Account& account, const Json& asked) {
    // A missing time becomes -2, which setOpening refuses, since -1 would cancel the opening.
    return setOpening(account, asked["id"], asked["time"].toInt(-2));
}

Json cancelTime(Account& account, const Json& asked) {
    return setOpening(account, asked["id"], -1);
}

}  // namespace

// The feast is held once a day at most, and only if the guild's funds suffice.
void startFeast(GuildAccount& guild, long long startSeconds) {
    // simulateNpcs calls this again and again once the chosen time has passed, and the check of
    // the day keeps the guild from paying twice.
    if (guild["feastDay"].toLong() == currentDay() || guild.level(MainHall) < levelFor(feast) ||
        guild["funds"].toLong() < costOfFeast)
        return;
    guild["funds"] = guild["funds"].toLong() - costOfFeast;
    guild["feastDay"] = currentDay();
    // Counts from the given start, not from now: a feast planned for 12:00 and first noticed at
    // 13:00 lasts one more hour.
    guild["feastUntil"] = startSeconds + feastSeconds;
}

bool canEatAtFeast(Account& account) {
    GuildAccount guild(account.accounts, account["guild"].toInt());
    if (guild["members"].size() == 0) return false;
    simulateNpcs(guild);
    return feastState(guild) == Open && !hasEaten(account, guild);
}

// Amounts come from yieldOf as in collect, so the list shows what collecting at the present level
// brings. isOpen is 0 for recipes the level allows and 1 for the others.
std::vector<Json> workshopRecipes(GuildAccount& guild) {
    std::vector<Json> all;
    for (const Json& row : designTable("data_union_gongfang_union_gongfang").rows())
        all.push_back(Json::object({{"id", row["id"]},
                                    {"isOpen", guild.level(Workshop) >= row["level"].toInt() ? 0 : 1},
                                    {"itemId", row["itemid"]},
                                    {"itemType", row["type"]},
                                    {"normalNum", yieldOf(guild, row["id"].toInt(), Normal)},
                                    {"fastNum", yieldOf(guild, row["id"].toInt(), Fast)}}));
    return all;
}

const StoredNamesRegistration guildWorksKeeps = {"guildGiftWeek", "guildWares",   "guildWork", "workshopRuns",
                                                 "feast",         "treasures",    "feastDay",  "feastUntil",
                                                 "feastAutoTime", "feastAutoFrom"};
const HandlerRegistration guildWorksAnswers = {{"union.enterWorkShop", workshop},
                                               {"union.unionWorkShopProduct", start},
                                               {"union.unionWorkShopGetReward", finish},
                                               {"union.checkWorkShopTime", workTime},
                                               {"union.unionShopList", wares},
                                               {"union.checkUnionShopTime", shopTime},
                                               {"union.exchangeGoods", {exchange, fullForWares}},
                                               {"union.enterWelfare", welfare},
                                               {"union.getReward", take},
                                               {"union.openActivities", hold},
                                               {"union.checkTime", feastTime},
                                               {"union.requireActivity", openingTimes},
                                               {"union.setActivity", setTime},
                                               {"union.cancelActivity", cancelTime}};

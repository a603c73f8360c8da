/*
 * Answers the requests about a guild's workshop, shop, weekly gift and feast. Handlers load the
 * guild, check the rules, change stored values of the account or the guild and build a reply; the
 * table at the end ties them to request names. No timer here ends a job, a stock or a feast: jobs
 * and feasts store their end time, the number of a stock is derived from the clock, and the state
 * is worked out when somebody asks. The explicit refusals in a handler come before its payments,
 * and this order should be kept.
 */
#include <algorithm>

#include "data/OptionalColumnsRegistrar.h"
#include "data/Price.h"
#include "standin/BossFight.h"
#include "standin/DesignTables.h"
#include "standin/Guild.h"
#include "standin/RewardCentre.h"
#include "standin/Rewards.h"

// What the buildings of a guild offer to members: the workshop, the shop, the weekly gift and the feast.
namespace {

const OptionalColumnsRegistrar optionalWelfareColumns{"data_union_fuli_union_fuli",
                                                      {"rewardTypes", "rewardIds", "rewardNums"}};

using enum GuildBuilding;

// The free runs count towards the maximum, so at most three runs a day are paid for. They cost 20,
// 40 and 60 gold.
constexpr int freeRuns = 2, maxRuns = 5, goldPerRun = 20;
constexpr long long normalSeconds = 7200, fastSeconds = 1800, feastSeconds = 7200, stockSeconds = 21600;
// These numbers are stored with a job and exchanged as `overtimeflag`: 0 is a fast run, 1 a normal
// one. Changing their order would swap the two for requests and for jobs already stored.
enum Pace { Fast, Normal };

long long workshopYield(const GuildAccount& guild, int line, int pace) {
    const long long level = std::max(1, guild.level(Workshop));
    return (line == 1 ? 60 : 8000) * (level + 4) / 5 * (pace == Fast ? 2 : 1);
}

// The count is one of today's values, so the free runs and the rising price start again each day.
int runCount(const Account& account) {
    return account.todaysValue("workshopRuns").toInt();
}

// The callers pass two of the keys because their replies name the same numbers differently. After
// three runs, `paid` is 1, so there are no free runs, 5 - 2 - 1 = 2 paid ones are left and the
// next costs 40 gold. This price must agree with the one that startRun charges.
std::vector<Json::Entry> runFields(const Account& account, const char* more, const char* price) {
    const int paid = std::max(0, runCount(account) - freeRuns);
    return {{"freeCount", std::max(0, freeRuns - runCount(account))},
            {more, maxRuns - freeRuns - paid},
            {price, goldPerRun * (paid + 1)}};
}

// Ends the job and hands out its products without looking at the time, so callers must first make
// sure that the job is over or paid off. The yield follows the guild's workshop level at
// collection, not the level when the job began.
std::vector<Json> collectProducts(Account& account, const GuildAccount& guild) {
    const Json work = account["guildWork"];
    const Json row = designTable("data_union_gongfang_union_gongfang").find(work["line"]);
    const std::vector<Json> gains = {
        itemRecord(row["type"], row["itemid"], workshopYield(guild, work["line"].toInt(), work["pace"].toInt()))};
    addOrSetAside(account, gains);
    // Clearing the job is what makes isWorking false and prevents a second collection. It has to
    // follow the calculation of the gains, which reads the line and the pace from the job.
    account["guildWork"] = Json();
    return gains;
}

// A job exists as long as its end time is stored. One that has run out but is not collected yet
// still counts as working, so startRun can't overwrite it and lose its products.
bool isWorking(const Account& account) {
    return account["guildWork"].has("until");
}

// Zero means that the time is up, but also that there may be no job at all. Callers who need the
// difference ask isWorking too.
long long remainingWorkSeconds(const Account& account) {
    return std::max(0ll, account["guildWork"]["until"].toLong() - nowSeconds());
}

Json workshopReply(Account& account) {
    const GuildAccount guild = ownGuildOf(account);
    std::vector<Json> gains;
    // A job that has run out is collected before the reply is built, so the fields below already
    // show an idle workshop, with the products in `rewardList`.
    if (isWorking(account) && remainingWorkSeconds(account) == 0) gains = collectProducts(account, guild);
    std::vector<Json::Entry> entries = runFields(account, "extNum", "extGoldNum");
    // `isWork` is 0 while a job is stored and 1 when the workshop is idle.
    entries.insert(entries.end(), {{"workShopLevel", guild.level(Workshop)},
                                   {"currentUnionMoney", guild["funds"]},
                                   {"gold", account["gold"]},
                                   {"typeList", workshopRecipes(guild)},
                                   {"isWork", isWorking(account) ? 0 : 1},
                                   {"workType", account["guildWork"]["line"].toInt()},
                                   {"overtimeflag", account["guildWork"]["pace"].toInt()},
                                   {"surplusTime", remainingWorkSeconds(account)},
                                   {"rewardList", gains}});
    return guildReply(Json::object(entries));
}

Json startRun(Account& account, const Json& parameters) {
    const GuildAccount guild = ownGuildOf(account);
    const Json row = designTable("data_union_gongfang_union_gongfang").find(parameters["worktype"]);
    if (isWorking(account)) throw RequestRefused{"作坊正在生产"};
    if (row.isNull() || guild.level(Workshop) < row["level"].toInt()) throw RequestRefused{"作坊等级不足"};
    if (runCount(account) >= maxRuns) throw RequestRefused{ErrorCode::NoWorkshopRunsLeft};
    const int pace = parameters["overtimeflag"].toInt();
    // This must happen before the count is raised. With two runs done, the third costs 20 * (2 - 2
    // + 1) = 20 gold.
    if (runCount(account) >= freeRuns) account.pay("gold", goldPerRun * (runCount(account) - freeRuns + 1));
    // The price of a fast run comes from the recipe and is added to the price of a run beyond the
    // free ones.
    if (pace == Fast) account.pay("gold", row["fast_build_gold"].toLong());
    account.todaysValue("workshopRuns") = runCount(account) + 1;
    const long long takes = pace == Fast ? fastSeconds : normalSeconds;
    // Only the end time is kept, not the start. The line is taken from the table row that was
    // found, so collectProducts can look up the same row later.
    account["guildWork"] = Json::object({{"line", row["id"]}, {"pace", pace}, {"until", nowSeconds() + takes}});
    std::vector<Json::Entry> entries = runFields(account, "extCount", "extCostGold");
    entries.insert(entries.end(), {{"surplusTime", takes}, {"surplusGold", account["gold"]}});
    return guildReply(Json::object(entries));
}

Json finishRun(Account& account) {
    const GuildAccount guild = ownGuildOf(account);
    if (!isWorking(account)) throw RequestRefused{"没有进行中的生产"};
    const Json row = designTable("data_union_gongfang_union_gongfang").find(account["guildWork"]["line"]);
    // Finishing early costs the same however much time is left. Once the time is up, the products
    // are free.
    if (remainingWorkSeconds(account) > 0) account.pay("gold", row["end_cost_gold"].toLong());
    const std::vector<Json> gains = collectProducts(account, guild);
    return guildReply(Json::object({{"gold", account["gold"]}, {"rewardList", gains}}));
}

// A job with two seconds or less to go is treated as finished and collected, which tolerates a
// client whose countdown ends slightly early. `isOver` is 1 while the job still runs and 0 when it
// is over.
Json workTimeReply(Account& account) {
    const GuildAccount guild = ownGuildOf(account);
    if (isWorking(account) && remainingWorkSeconds(account) > 2)
        return guildReply(Json::object({{"isOver", 1}, {"leftTime", remainingWorkSeconds(account)}}));
    return guildReply(
        Json::object({{"isOver", 0},
                      {"leftTime", 0},
                      {"rewardList", isWorking(account) ? collectProducts(account, guild) : std::vector<Json>()}}));
}

constexpr int treasureCount = 4, treasureStock = 5;

// The guild's shop has goods, which need a level of the shop, and treasures, which change every few hours and are
// limited for all members together.
bool isTreasure(const Json& ware) {
    return ware["level"].toInt() == 0;
}

enum GoodsKind { Goods, Treasures };
// Keeps the order of the table, on which the choice in presentTreasures depends.
std::vector<Json> goodsOf(GoodsKind kind) {
    std::vector<Json> all;
    for (const Json& row : designTable("data_guildshop").rows())
        if (isTreasure(row) == (kind == Treasures)) all.push_back(row);
    return all;
}

// Numbers the six-hour periods by integer division. If nowSeconds() were 50000, this would be
// stock 2, and stock 3 would begin at 64800, 14800 seconds later.
long long stockNumber() {
    return nowSeconds() / stockSeconds;
}

// How many of the present treasures members have bought, by id.
Account::StoredValue soldTreasures(GuildAccount& guild) {
    Account::StoredValue all = guild["treasures"];
    // Counts from an earlier stock are replaced as soon as anybody looks, so no task has to reset
    // them. The assignment changes the stored value itself, which is why even reading needs a
    // changeable guild.
    if (all["stock"].toLong() != stockNumber()) all = Json::object({{"stock", stockNumber()}});
    return all;
}

int remainingStock(GuildAccount& guild, const Json& treasure) {
    return treasureStock - soldTreasures(guild)[treasure["id"].toString()].toInt();
}

// The key of a treasure contains the stock number, so a player's limit starts afresh with each
// stock: treasure 7 in stock 2 is "2.7". Other goods use the bare id.
std::string purchaseKey(const Json& ware) {
    const std::string id = ware["id"].toString();
    return isTreasure(ware) ? fmt::format("{}.{}", stockNumber(), id) : id;
}

// The value can be changed if the account can.
decltype(auto) ownPurchases(auto& account, const Json& ware) {
    // Wares marked as daily are counted among today's values and can be bought again the next day.
    // For the others the count stays with the account, so their limit is not a daily one.
    return ware["daily"].toBool() ? account.todaysValue("guildWares") : account["guildWares"];
}

int remainingPurchases(const Account& account, const Json& ware) {
    return ware["most"].toInt() - ownPurchases(account, ware)[purchaseKey(ware)].toInt();
}

Json wareRecord(Account& account, const Json& ware) {
    const int left = remainingPurchases(account, ware);
    GuildAccount guild = ownGuildOf(account);
    // `exchange` is what the whole guild has left of a treasure, but what this player may still
    // buy of other goods. `hasBuy` is 1 while the player's own limit leaves something, and 0 when
    // it is used up.
    return Json::object({{"id", ware["id"]},
                         {"itemId", ware["item"]},
                         {"type", ware["type"]},
                         {"cost", ware["price"]},
                         {"exchange", isTreasure(ware) ? remainingStock(guild, ware) : left},
                         {"num", ware["num"]},
                         {"had", account.itemCount(ItemKind(ware["type"].toInt()), ware["item"].toInt())},
                         {"hasBuy", left > 0 ? 1 : 0},
                         {"openLevel", ware["level"]},
                         {"exchangeType", ware["daily"].toBool() ? 1 : 2}});
}

// Each stock shows four neighbouring rows, and the next one begins three rows later, wrapping
// around at the end. With ten treasures, stock 2 shows rows 6 to 9 and stock 3 shows rows 9, 0, 1
// and 2, so one treasure stays. The table needs at least one treasure for the modulo, and four if
// no treasure is to appear twice.
std::vector<Json> presentTreasures() {
    const std::vector<Json> treasures = goodsOf(Treasures);
    std::vector<Json> now;
    for (int i = 0; i < treasureCount; ++i)
        now.push_back(treasures[std::size_t(stockNumber() * 3 + i) % treasures.size()]);
    return now;
}

std::vector<Json> wareRecords(Account& account, const std::vector<Json>& wares) {
    std::vector<Json> records;
    for (const Json& ware : wares) records.push_back(wareRecord(account, ware));
    return records;
}

std::vector<Json> treasureRecords(Account& account) {
    return wareRecords(account, presentTreasures());
}

std::vector<Json> goodsRecords(Account& account) {
    return wareRecords(account, goodsOf(Goods));
}

// The time left runs from 21600 at the start of a stock down to 1 in its last second.
Json shopTimeReply(Account& account) {
    return guildReply(Json::object(
        {{"leftTime", (stockNumber() + 1) * stockSeconds - nowSeconds()}, {"shopListA", treasureRecords(account)}}));
}

Json shopReply(Account& account) {
    const GuildAccount guild = ownGuildOf(account);
    return guildReply(Json::object({{"surplusTime", (stockNumber() + 1) * stockSeconds - nowSeconds()},
                                    {"lastContribute", account["contribution"].toLong()},
                                    {"shopLevel", guild.level(GuildBuilding::Shop)},
                                    {"unionCurrentMoney", guild["funds"]},
                                    {"jopType", account["guildJob"]},
                                    {"shopListA", treasureRecords(account)},
                                    {"shopListB", goodsRecords(account)}}));
}

// Used instead of the normal reply of buyGoods when the bags are full; the two are registered as a
// pair. `isrefresh` is 0 because the lists of wares are still valid.
Json fullBagsForGoods(const Json& bags) {
    return guildReply(Json::object({{"isrefresh", 0}, {"checkBagList", bags}}));
}
Json buyGoods(Account& account, const Json& parameters) {
    GuildAccount guild = ownGuildOf(account);
    const bool treasure = parameters["type"].toInt() == 1;
    // Treasures are looked up only among those on offer now, so one from an earlier stock can't be
    // bought from a list that is out of date.
    const std::vector<Json> there = treasure ? presentTreasures() : goodsOf(Goods);
    const auto found =
        std::ranges::find(there, parameters["id"].toInt(), [](const Json& one) { return one["id"].toInt(); });
    const int number = parameters["count"].toInt(1);
    // A ware that is gone is not an error: `isrefresh` 1 makes the reply carry both current lists
    // instead of a purchase.
    if (found == there.end())
        return guildReply(Json::object(
            {{"isrefresh", 1}, {"shopListA", treasureRecords(account)}, {"shopListB", goodsRecords(account)}}));
    const Json& ware = *found;
    if (guild.level(GuildBuilding::Shop) < ware["level"].toInt()) throw RequestRefused{ErrorCode::ShopLevelTooLow};
    // Checked before the price is calculated, so `number` is at least 1 and the costs can't become
    // negative. Treasures must pass two limits, the player's own and the guild's stock.
    if (number < 1 || number > remainingPurchases(account, ware) || (treasure && remainingStock(guild, ware) < 1))
        throw RequestRefused{"兑换次数不足"};
    const long long costs = ware["price"].toLong() * number;
    if (account["contribution"].toLong() < costs) throw RequestRefused{ErrorCode::NotEnoughContribution};
    account["contribution"] -= costs;
    // `kept` stands for the stored purchases, not for a copy, so the assignment below records the
    // purchase. The same holds for `sold`.
    Account::StoredValue kept = ownPurchases(account, ware);
    kept = kept.with({{purchaseKey(ware), kept[purchaseKey(ware)].toInt() + number}});
    if (treasure) {
        const std::string id = ware["id"].toString();
        Account::StoredValue sold = soldTreasures(guild);
        sold = sold.with({{id, sold[id].toInt() + 1}});
    }
    account.addRewards(itemRecordFromRow(ware, number));
    // Built after the purchase has been recorded, so `leftNum` and the list of treasures already
    // take it into account.
    return guildReply(Json::object({{"isrefresh", 0},
                                    {"lastContribute", account["contribution"]},
                                    {"leftNum", remainingPurchases(account, ware)},
                                    {"hadNum", account.itemCount(ItemKind(ware["type"].toInt()), ware["item"].toInt())},
                                    {"shopListA", treasureRecords(account)}}));
}

// 1 and 2 are at once the ids in requests and replies and the ids of rows in the welfare table.
constexpr int weeklyGift = 1, feast = 2, weeklyGiftCost = 500, feastCost = 500, stamina = 30, energy = 10;
// The numbers are sent to the client as `isOpen`, so their order matters.
enum FeastState { Open, NotOpen, Over };

constexpr int minMemberDays = 5;

// The required level: of the player for the weekly gift, of the main hall for the feast.
int requiredLevel(int which) {
    return designTable("data_union_fuli_union_fuli").find(which)["level"].toInt();
}

// The end time is checked first, so a feast that runs past the change of day stays open although
// `feastDay` is then yesterday. After its end it gives NotOpen on the new day, and another feast
// can be held.
int feastStateOf(const GuildAccount& guild) {
    if (guild["feastUntil"].toLong() > nowSeconds()) return Open;
    return guild["feastDay"].toLong() == currentDay() ? Over : NotOpen;
}

// Whether the player has eaten at the latest feast.
bool hasEatenAtFeast(const Account& account, const GuildAccount& guild) {
    // The account remembers the end time of the feast at which the player ate. Each later feast
    // has a different one, so nothing needs to be reset. Without the check of the state, a guild
    // that has had no feast could match an account that has not eaten yet.
    return feastStateOf(guild) != NotOpen && account["feast"].toLong() == guild["feastUntil"].toLong();
}

Json welfareReply(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    // Runs before the first value is read, so that the reply includes whatever it changes in the
    // guild.
    simulateNpcs(guild);
    const int autoTime = guild["feastAutoTime"].toInt(noAutoTime);
    // `isGet` is 1 while the benefit can still be taken and 0 afterwards. The weekly gift has no
    // opening hours and is therefore passed as open with no time left.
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
    return guildReply(Json::object(
        {{"unionCurrentMoney", guild["funds"]},
         {"lastContribute", account["contribution"].toLong()},
         {"jopType", account["guildJob"]},
         {"welfList",
          Json::array({entry(weeklyGift, account["guildGiftWeek"].toLong() == currentWeek(), Open, 0, weeklyGiftCost),
                       entry(feast, hasEatenAtFeast(account, guild), feastStateOf(guild),
                             std::max(0ll, guild["feastUntil"].toLong() - nowSeconds()), feastCost)})}}));
}

// An id other than that of the weekly gift is handled as the feast.
Json takeWelfare(Account& account, const Json& parameters) {
    const GuildAccount guild = ownGuildOf(account);
    std::vector<Json> gains;
    if (parameters["id"].toInt() == weeklyGift) {
        if (account["guildGiftWeek"].toLong() == currentWeek()) throw RequestRefused{"本周已领取"};
        // Somebody who joined on day 100 can take the gift from day 105 on. The message below has
        // the days and the level as fixed text, so it must be changed together with
        // `minMemberDays` and the table.
        if (account["level"].toInt() < requiredLevel(weeklyGift) ||
            currentDay() - account["guildSince"].toLong() < minMemberDays)
            throw RequestRefused{"入帮满5天且达到30级方可领取"};
        if (account["contribution"].toLong() < weeklyGiftCost)
            throw RequestRefused{ErrorCode::NotEnoughContributionForWeeklyGift};
        account["contribution"] -= weeklyGiftCost;
        account["guildGiftWeek"] = currentWeek();
        gains = rewardsFromRow(designTable("data_union_fuli_union_fuli").find(weeklyGift), rewardColumns);
    } else {
        if (feastStateOf(guild) != Open || hasEatenAtFeast(account, guild)) throw RequestRefused{"烧烤大会已结束"};
        // Marks this feast as eaten by its end time, the value that hasEatenAtFeast compares.
        account["feast"] = guild["feastUntil"];
        gains = {itemRecord(Currency::Stamina, stamina), itemRecord(Currency::Energy, energy)};
    }
    account.addRewards(gains);
    return guildReply(Json::object({{"gift", account["contribution"]}, {"rewardList", gains}}));
}

// Makes the same checks as startFeast, which would return without a word, so that the player
// learns the reason. When they have passed, startFeast does hold the feast, and the log entry is
// true.
Json holdFeast(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    requirePost(account, GuildPost::Deputy);
    if (feastStateOf(guild) != NotOpen) throw RequestRefused{"今日已举办过烧烤大会"};
    if (guild.level(MainHall) < requiredLevel(feast)) throw RequestRefused{"聚义厅达到2级方可举办烧烤大会"};
    if (guild["funds"].toLong() < feastCost) throw RequestRefused{ErrorCode::NotEnoughFundsForFeast};
    startFeast(guild, nowSeconds());
    guild.addLogEntry(account, GuildAccount::LogEvent::Feast, {account["name"]});
    return guildReply(Json::object({{"unionCurrentMoney", guild["funds"]}, {"surplusTime", feastSeconds}}));
}

Json feastTimeReply(Account& account) {
    const GuildAccount guild = ownGuildOf(account);
    const long long left = guild["feastUntil"].toLong() - nowSeconds();
    // As for the workshop, `isOver` is 1 while more than two seconds are left and 0 after that.
    return guildReply(Json::object({{"isOver", left > 2 ? 1 : 0}, {"leftTime", std::max(0ll, left)}}));
}

// Events that guilds can let begin at a chosen time each day.
struct TimedEvent {
    int id;
    const char* name;
    StoredName key;
};
constexpr TimedEvent timedEvents[] = {{1, "烧烤大会", "feastAutoTime"}, {2, "青龙堂", "bossAutoTime"}};

Json timedEventRecord(const GuildAccount& guild, Account& account, const TimedEvent& one) {
    // The time is in minutes since midnight; a negative one means that none is set.
    const int time = guild[one.key].toInt(noAutoTime);
    const bool begun = one.id == 1 ? feastStateOf(guild) != NotOpen : guildBossStateOf(account) != 1;
    return Json::object({{"activityId", one.id},
                         {"activityTypeId", one.id},
                         {"name", one.name},
                         {"setUp", int(time >= 0)},
                         {"autoTime", time},
                         {"activityStatus", begun ? 2 : 1}});
}

Json listTimedEvents(Account& account) {
    const GuildAccount guild = ownGuildOf(account);
    std::vector<Json> all;
    for (const TimedEvent& one : timedEvents) all.push_back(timedEventRecord(guild, account, one));
    return guildReply(all);
}

// Both setting and cancelling end here; `noAutoTime` is the lowest value accepted and cancels. The
// highest is 1439, a minute before midnight.
Json setEventTime(Account& account, const Json& id, int time) {
    GuildAccount guild = ownGuildOf(account);
    requirePost(account, GuildPost::Deputy);
    const auto one = std::ranges::find(timedEvents, id.toInt(), &TimedEvent::id);
    if (one == std::end(timedEvents) || time < noAutoTime || time >= 24 * 60) throw RequestRefused{"时间有误"};
    guild[one->key] = time;
    // Only the feast needs a first day. If 600, ten o'clock, is chosen at second 40000 of the day,
    // 36000 has passed and the feast counts from tomorrow; at second 30000 it would still count
    // today.
    if (one->id == 1)
        // A time that has already passed today counts from tomorrow on.
        guild["feastAutoFrom"] = currentDay() + (time * 60 <= secondOfDay());
    return guildReply(timedEventRecord(guild, account, *one));
}

Json setRequestedEventTime(Account& account, const Json& parameters) {
    // A request without a usable time must not pass as a cancellation, so the default lies one
    // below `noAutoTime`, where setEventTime refuses it.
    constexpr int invalidTime = noAutoTime - 1;
    return setEventTime(account, parameters["id"], parameters["time"].toInt(invalidTime));
}

Json cancelEventTime(Account& account, const Json& parameters) {
    return setEventTime(account, parameters["id"], noAutoTime);
}

}  // namespace

// The feast is held once a day at most, and only if the guild's funds suffice.
void startFeast(GuildAccount& guild, long long startSeconds) {
    if (guild["feastDay"].toLong() == currentDay() || guild.level(MainHall) < requiredLevel(feast) ||
        guild["funds"].toLong() < feastCost)
        return;
    guild["funds"] -= feastCost;
    guild["feastDay"] = currentDay();
    // Counts from the given start, not from now. A feast that is entered an hour after its start
    // is open for only 3600 more seconds.
    guild["feastUntil"] = startSeconds + feastSeconds;
}

// Usable for accounts without a guild as well: a guild without members gives false before anything
// is simulated.
bool canEatAtFeast(Account& account) {
    GuildAccount guild(account.accounts(), account["guild"].toInt());
    if (guild["members"].listSize() == 0) return false;
    simulateNpcs(guild);
    return feastStateOf(guild) == Open && !hasEatenAtFeast(account, guild);
}

// `isOpen` is 0 for a recipe that the workshop's level allows and 1 for a locked one. Both amounts
// are calculated with workshopYield, so they agree with what a job pays out at the present level.
std::vector<Json> workshopRecipes(const GuildAccount& guild) {
    std::vector<Json> all;
    for (const Json& row : designTable("data_union_gongfang_union_gongfang").rows())
        all.push_back(Json::object({{"id", row["id"]},
                                    {"isOpen", guild.level(Workshop) >= row["level"].toInt() ? 0 : 1},
                                    {"itemId", row["itemid"]},
                                    {"itemType", row["type"]},
                                    {"normalNum", workshopYield(guild, row["id"].toInt(), Normal)},
                                    {"fastNum", workshopYield(guild, row["id"].toInt(), Fast)}}));
    return all;
}

// `bossAutoTime`, which the timed events here also use, is registered with the names of the
// guild's boss.
const StoredNamesRegistration guildBuildingsStoredNames = {"guildGiftWeek", "guildWares",   "guildWork", "workshopRuns",
                                                           "feast",         "treasures",    "feastDay",  "feastUntil",
                                                           "feastAutoTime", "feastAutoFrom"};
// Only the purchase has a second function, for full bags.
const HandlerRegistration guildBuildingsHandlers = {{"union.enterWorkShop", workshopReply},
                                                    {"union.unionWorkShopProduct", startRun},
                                                    {"union.unionWorkShopGetReward", finishRun},
                                                    {"union.checkWorkShopTime", workTimeReply},
                                                    {"union.unionShopList", shopReply},
                                                    {"union.checkUnionShopTime", shopTimeReply},
                                                    {"union.exchangeGoods", {buyGoods, fullBagsForGoods}},
                                                    {"union.enterWelfare", welfareReply},
                                                    {"union.getReward", takeWelfare},
                                                    {"union.openActivities", holdFeast},
                                                    {"union.checkTime", feastTimeReply},
                                                    {"union.requireActivity", listTimedEvents},
                                                    {"union.setActivity", setRequestedEventTime},
                                                    {"union.cancelActivity", cancelEventTime}};

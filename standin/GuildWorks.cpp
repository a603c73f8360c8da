#include <algorithm>

#include "data/SomeRows.h"
#include "standin/BossFight.h"
#include "standin/Design.h"
#include "standin/Guild.h"
#include "standin/Welfare.h"

// What a guild's buildings give to its members: the workshop's runs, the shop, the weekly gift and the feast.
namespace {

const SomeRows someFeasts{"data_union_fuli_union_fuli", {"rewardTypes", "rewardIds", "rewardNums"}};

using enum GUILD_BUILD_TYPE;

constexpr int refused = 0, noRuns = 2900027, tooFewGiven = 2900030, locked = 2900031, noFunds = 2900015;
constexpr int freeRuns = 2, mostRuns = 5, priceOfRun = 20;
constexpr long long normalSeconds = 7200, fastSeconds = 1800, feastSeconds = 7200, stockSeconds = 21600;
enum Pace { Fast, Normal };

Value reply(const std::vector<Value::Entry>& entries) {
    return Value::object({{"err", ""}, {"rtnObj", Value::object(entries)}});
}

// The workshop

long long yieldOf(GuildAccount& guild, int line, int pace) {
    const long long level = std::max(1, guild.level(zuofang));
    return (line == 1 ? 60 : 8000) * (level + 4) / 5 * (pace == Fast ? 2 : 1);
}

int runs(Account& account) {
    return account.today("workshopRuns").toInt();
}

std::vector<Value::Entry> tries(Account& account, const char* more, const char* price) {
    const int paid = std::max(0, runs(account) - freeRuns);
    return {{"freeCount", std::max(0, freeRuns - runs(account))},
            {more, mostRuns - freeRuns - paid},
            {price, priceOfRun * (paid + 1)}};
}

std::vector<Value> collect(Account& account, GuildAccount& guild) {
    const Value work = account["guildWork"];
    const Value row = design("data_union_gongfang_union_gongfang").find(work["line"]);
    const std::vector<Value> gains = {
        prize(row["type"], row["itemid"], yieldOf(guild, work["line"].toInt(), work["pace"].toInt()))};
    bring(account, gains);
    account["guildWork"] = Value();
    return gains;
}

bool works(Account& account) {
    return account["guildWork"].has("until");
}

long long workLeft(Account& account) {
    return std::max(0ll, account["guildWork"]["until"].toLong() - seconds());
}

Value workshop(Account& account) {
    GuildAccount guild = guildOf(account);
    std::vector<Value> gains;
    if (works(account) && workLeft(account) == 0) gains = collect(account, guild);
    std::vector<Value::Entry> entries = tries(account, "extNum", "extGoldNum");
    entries.insert(entries.end(), {{"workShopLevel", guild.level(zuofang)},
                                   {"currentUnionMoney", guild["funds"]},
                                   {"gold", account["gold"]},
                                   {"typeList", workshopLines(guild)},
                                   {"isWork", works(account) ? 0 : 1},
                                   {"workType", account["guildWork"]["line"].toInt()},
                                   {"overtimeflag", account["guildWork"]["pace"].toInt()},
                                   {"surplusTime", workLeft(account)},
                                   {"rewardList", gains}});
    return reply(entries);
}

Value start(Account& account, const Value& asked) {
    GuildAccount guild = guildOf(account);
    const Value row = design("data_union_gongfang_union_gongfang").find(asked["worktype"]);
    if (works(account)) throw Refused{refused, "作坊正在生产"};
    if (row.isNull() || guild.level(zuofang) < row["level"].toInt()) throw Refused{refused, "作坊等级不足"};
    if (runs(account) >= mostRuns) throw Refused{noRuns};
    const int pace = asked["overtimeflag"].toInt();
    if (runs(account) >= freeRuns) account.spend("gold", priceOfRun * (runs(account) - freeRuns + 1));
    if (pace == Fast) account.spend("gold", row["fast_build_gold"].toLong());
    account.today("workshopRuns") = runs(account) + 1;
    const long long takes = pace == Fast ? fastSeconds : normalSeconds;
    account["guildWork"] = Value::object({{"line", row["id"]}, {"pace", pace}, {"until", seconds() + takes}});
    std::vector<Value::Entry> entries = tries(account, "extCount", "extCostGold");
    entries.insert(entries.end(), {{"surplusTime", takes}, {"surplusGold", account["gold"]}});
    return reply(entries);
}

Value finish(Account& account) {
    GuildAccount guild = guildOf(account);
    if (!works(account)) throw Refused{refused, "没有进行中的生产"};
    const Value row = design("data_union_gongfang_union_gongfang").find(account["guildWork"]["line"]);
    if (workLeft(account) > 0) account.spend("gold", row["end_cost_gold"].toLong());
    const std::vector<Value> gains = collect(account, guild);
    return reply({{"gold", account["gold"]}, {"rewardList", gains}});
}

Value workTime(Account& account) {
    GuildAccount guild = guildOf(account);
    if (works(account) && workLeft(account) > 2) return reply({{"isOver", 1}, {"leftTime", workLeft(account)}});
    return reply({{"isOver", 0},
                  {"leftTime", 0},
                  {"rewardList", works(account) ? collect(account, guild) : std::vector<Value>()}});
}

// The shop. A thing costs twenty times what it is worth in gold. Treasures ask for no level of the shop: there are some
// at a time, and only so many of each for all members.

constexpr int offered = 4, forTheGuild = 5;

bool isTreasure(const Value& ware) {
    return ware["level"].toInt() == 0;
}

enum Kind { Goods, Treasures };
std::vector<Value> waresOf(Kind kind) {
    std::vector<Value> all;
    for (const Value& row : design("data_guildshop").rows())
        if (isTreasure(row) == (kind == Treasures)) all.push_back(row);
    return all;
}

long long stock() {
    return seconds() / stockSeconds;
}

// How many of each treasure members have taken, of those that are there now.
Account::Kept takenBy(GuildAccount& guild) {
    Account::Kept all = guild["treasures"];
    if (all["stock"].toLong() != stock()) all = Value::object({{"stock", stock()}});
    return all;
}

int leftFor(GuildAccount& guild, const Value& treasure) {
    return forTheGuild - takenBy(guild)[treasure["id"].toString()].toInt();
}

std::string keyOf(const Value& ware) {
    const std::string id = ware["id"].toString();
    return isTreasure(ware) ? fmt::format("{}.{}", stock(), id) : id;
}

Account::Kept takenBy(Account& account, const Value& ware) {
    return ware["daily"].toBool() ? account.today("guildWares") : account["guildWares"];
}

int leftFor(Account& account, const Value& ware) {
    return ware["most"].toInt() - takenBy(account, ware)[keyOf(ware)].toInt();
}

Value listed(Account& account, const Value& ware) {
    const int left = leftFor(account, ware);
    GuildAccount guild = guildOf(account);
    return Value::object({{"id", ware["id"]},
                          {"itemId", ware["item"]},
                          {"type", ware["type"]},
                          {"cost", ware["price"]},
                          {"exchange", isTreasure(ware) ? leftFor(guild, ware) : left},
                          {"num", ware["num"]},
                          {"had", account.count(ITEM_TYPE(ware["type"].toInt()), ware["item"].toInt())},
                          {"hasBuy", left > 0 ? 1 : 0},
                          {"openLevel", ware["level"]},
                          {"exchangeType", ware["daily"].toBool() ? 1 : 2}});
}

std::vector<Value> onSale() {
    const std::vector<Value> treasures = waresOf(Treasures);
    std::vector<Value> now;
    for (int i = 0; i < offered; ++i) now.push_back(treasures[std::size_t(stock() * 3 + i) % treasures.size()]);
    return now;
}

std::vector<Value> listed(Account& account, const std::vector<Value>& wares) {
    std::vector<Value> told;
    for (const Value& ware : wares) told.push_back(listed(account, ware));
    return told;
}

std::vector<Value> treasuresFor(Account& account) {
    return listed(account, onSale());
}

std::vector<Value> goodsFor(Account& account) {
    return listed(account, waresOf(Goods));
}

Value shopTime(Account& account) {
    return reply({{"leftTime", (stock() + 1) * stockSeconds - seconds()}, {"shopListA", treasuresFor(account)}});
}

Value wares(Account& account) {
    GuildAccount guild = guildOf(account);
    return reply({{"surplusTime", (stock() + 1) * stockSeconds - seconds()},
                  {"lastContribute", account["contribution"].toLong()},
                  {"shopLevel", guild.level(GUILD_BUILD_TYPE::shop)},
                  {"unionCurrentMoney", guild["funds"]},
                  {"jopType", account["guildJob"]},
                  {"shopListA", treasuresFor(account)},
                  {"shopListB", goodsFor(account)}});
}

Value fullForWares(const Value& bags) {
    return reply({{"isrefresh", 0}, {"checkBagList", bags}});
}
Value exchange(Account& account, const Value& asked) {
    GuildAccount guild = guildOf(account);
    const bool treasure = asked["type"].toInt() == 1;
    const std::vector<Value> there = treasure ? onSale() : waresOf(Goods);
    const auto found =
        std::ranges::find(there, asked["id"].toInt(), [](const Value& one) { return one["id"].toInt(); });
    const int number = asked["count"].toInt(1);
    if (found == there.end())
        return reply({{"isrefresh", 1}, {"shopListA", treasuresFor(account)}, {"shopListB", goodsFor(account)}});
    const Value& ware = *found;
    if (guild.level(GUILD_BUILD_TYPE::shop) < ware["level"].toInt()) throw Refused{locked};
    if (number < 1 || number > leftFor(account, ware) || (treasure && leftFor(guild, ware) < 1))
        throw Refused{refused, "兑换次数不足"};
    const long long costs = ware["price"].toLong() * number;
    if (account["contribution"].toLong() < costs) throw Refused{tooFewGiven};
    account["contribution"] = account["contribution"].toLong() - costs;
    Account::Kept kept = takenBy(account, ware);
    kept = kept.with({{keyOf(ware), kept[keyOf(ware)].toInt() + number}});
    if (treasure) {
        const std::string id = ware["id"].toString();
        Account::Kept sold = takenBy(guild);
        sold = sold.with({{id, sold[id].toInt() + 1}});
    }
    account.give(prizeIn(ware, number));
    return reply({{"isrefresh", 0},
                  {"lastContribute", account["contribution"]},
                  {"leftNum", leftFor(account, ware)},
                  {"hadNum", account.count(ITEM_TYPE(ware["type"].toInt()), ware["item"].toInt())},
                  {"shopListA", treasuresFor(account)}});
}

// The weekly gift and the feast

constexpr int weekly = 1, feast = 2, costOfWeekly = 500, costOfFeast = 500, stamina = 30, energy = 10;
enum State { Open, NotOpen, Over };

constexpr int daysBeforeGift = 5;

// The player's own for the weekly gift, the hall's for the feast.
int levelFor(int which) {
    return design("data_union_fuli_union_fuli").find(which)["level"].toInt();
}

int feastState(GuildAccount& guild) {
    if (guild["feastUntil"].toLong() > seconds()) return Open;
    return guild["feastDay"].toLong() == today() ? Over : NotOpen;
}

// Of the last one, whatever the day.
bool hasEaten(Account& account, GuildAccount& guild) {
    return feastState(guild) != NotOpen && account["feast"].toLong() == guild["feastUntil"].toLong();
}

Value welfare(Account& account) {
    GuildAccount guild = guildOf(account);
    passTime(guild);
    const int autoTime = guild["feastAutoTime"].toInt(-1);
    const auto entry = [=](int id, bool taken, int state, long long left, int cost) {
        return Value::object({{"id", id},
                              {"isGet", taken ? 0 : 1},
                              {"isOpen", state},
                              {"leftTime", left},
                              {"costNum", cost},
                              {"addPhy", stamina},
                              {"addRes", energy},
                              {"canSetup", int(id == feast && autoTime >= 0)},
                              {"autoTime", autoTime}});
    };
    return reply({{"unionCurrentMoney", guild["funds"]},
                  {"lastContribute", account["contribution"].toLong()},
                  {"jopType", account["guildJob"]},
                  {"welfList",
                   Value::array({entry(weekly, account["guildGiftWeek"].toLong() == thisWeek(), Open, 0, costOfWeekly),
                                 entry(feast, hasEaten(account, guild), feastState(guild),
                                       std::max(0ll, guild["feastUntil"].toLong() - seconds()), costOfFeast)})}});
}

Value take(Account& account, const Value& asked) {
    GuildAccount guild = guildOf(account);
    std::vector<Value> gains;
    if (asked["id"].toInt() == weekly) {
        if (account["guildGiftWeek"].toLong() == thisWeek()) throw Refused{refused, "本周已领取"};
        if (account["level"].toInt() < levelFor(weekly) || today() - account["guildSince"].toLong() < daysBeforeGift)
            throw Refused{refused, "入帮满5天且达到30级方可领取"};
        if (account["contribution"].toLong() < costOfWeekly) throw Refused{2900014};
        account["contribution"] = account["contribution"].toLong() - costOfWeekly;
        account["guildGiftWeek"] = thisWeek();
        gains = prizesIn(design("data_union_fuli_union_fuli").find(weekly), rewardColumns);
    } else {
        if (feastState(guild) != Open || hasEaten(account, guild)) throw Refused{refused, "烧烤大会已结束"};
        account["feast"] = guild["feastUntil"];
        gains = {prize(7, 3, stamina), prize(7, 4, energy)};
    }
    account.give(gains);
    return reply({{"gift", account["contribution"]}, {"rewardList", gains}});
}

Value hold(Account& account) {
    GuildAccount guild = guildOf(account);
    needsPost(account, GUILD_JOB_TYPE::assistant);
    if (feastState(guild) != NotOpen) throw Refused{refused, "今日已举办过烧烤大会"};
    if (guild.level(dadian) < levelFor(feast)) throw Refused{refused, "聚义厅达到2级方可举办烧烤大会"};
    if (guild["funds"].toLong() < costOfFeast) throw Refused{noFunds};
    openFeast(guild, seconds());
    guild.note(account, GuildAccount::News::Feast, {account["name"]});
    return reply({{"unionCurrentMoney", guild["funds"]}, {"surplusTime", feastSeconds}});
}

Value feastTime(Account& account) {
    GuildAccount guild = guildOf(account);
    const long long left = guild["feastUntil"].toLong() - seconds();
    return reply({{"isOver", left > 2 ? 1 : 0}, {"leftTime", std::max(0ll, left)}});
}

// The hours at which feast and dragon hall open by themselves.

struct Opening {
    int id;
    const char* name;
    Name key;
};
constexpr Opening openings[] = {{1, "烧烤大会", "feastAutoTime"}, {2, "青龙堂", "bossAutoTime"}};

Value listed(GuildAccount& guild, Account& account, const Opening& one) {
    const int time = guild[one.key].toInt(-1);
    const bool begun = one.id == 1 ? feastState(guild) != NotOpen : guildBossState(account) != 1;
    return Value::object({{"activityId", one.id},
                          {"activityTypeId", one.id},
                          {"name", one.name},
                          {"setUp", int(time >= 0)},
                          {"autoTime", time},
                          {"activityStatus", begun ? 2 : 1}});
}

Value openingTimes(Account& account) {
    GuildAccount guild = guildOf(account);
    std::vector<Value> all;
    for (const Opening& one : openings) all.push_back(listed(guild, account, one));
    return Value::object({{"err", ""}, {"rtnObj", all}});
}

Value setOpening(Account& account, const Value& id, int time) {
    GuildAccount guild = guildOf(account);
    needsPost(account, GUILD_JOB_TYPE::assistant);
    const auto one = std::ranges::find(openings, id.toInt(), &Opening::id);
    if (one == std::end(openings) || time < -1 || time >= 24 * 60) throw Refused{refused, "时间有误"};
    guild[one->key] = time;
    if (one->id == 1) guild["feastAutoFrom"] = today() + (time * 60 <= secondOfDay());  // what has passed: tomorrow
    return Value::object({{"err", ""}, {"rtnObj", listed(guild, account, *one)}});
}

Value setTime(Account& account, const Value& asked) {
    return setOpening(account, asked["id"], asked["time"].toInt(-2));
}

Value cancelTime(Account& account, const Value& asked) {
    return setOpening(account, asked["id"], -1);
}

}  // namespace

// Once a day, and only if the guild can pay for it.
void openFeast(GuildAccount& guild, long long from) {
    if (guild["feastDay"].toLong() == today() || guild.level(dadian) < levelFor(feast) ||
        guild["funds"].toLong() < costOfFeast)
        return;
    guild["funds"] = guild["funds"].toLong() - costOfFeast;
    guild["feastDay"] = today();
    guild["feastUntil"] = from + feastSeconds;
}

bool feastWaits(Account& account) {
    GuildAccount guild(account.all, account["guild"].toInt());
    if (guild["members"].size() == 0) return false;
    passTime(guild);
    return feastState(guild) == Open && !hasEaten(account, guild);
}

std::vector<Value> workshopLines(GuildAccount& guild) {
    std::vector<Value> all;
    for (const Value& row : design("data_union_gongfang_union_gongfang").rows())
        all.push_back(Value::object({{"id", row["id"]},
                                     {"isOpen", guild.level(zuofang) >= row["level"].toInt() ? 0 : 1},
                                     {"itemId", row["itemid"]},
                                     {"itemType", row["type"]},
                                     {"normalNum", yieldOf(guild, row["id"].toInt(), Normal)},
                                     {"fastNum", yieldOf(guild, row["id"].toInt(), Fast)}}));
    return all;
}

const Keeps guildWorksKeeps = {"guildGiftWeek", "guildWares", "guildWork",  "workshopRuns",  "feast",
                               "treasures",     "feastDay",   "feastUntil", "feastAutoTime", "feastAutoFrom"};
const Answers guildWorksAnswers = {{"union.enterWorkShop", workshop},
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

#include <algorithm>

#include "standin/BattleSetup.h"
#include "standin/BossFight.h"
#include "standin/DeadlineRegistration.h"
#include "standin/Design.h"
#include "standin/Guild.h"
#include "standin/LineUp.h"
#include "standin/Rivals.h"
#include "standin/Social.h"
#include "standin/Welfare.h"

// What guild members fight together: the guild's boss, and the bosses of its dungeon.
namespace {

using enum GuildBuilding;

constexpr int dragon = 4902, minutes = 20;

long long priceOfCall(GuildAccount& guild) {
    return 4000ll * std::max(1, guild.level(DragonHall));
}

BossFight::Settings formOf(int guild, std::vector<std::string> crowd = {}) {
    return {fmt::format("guild{}", guild), dragon, std::move(crowd), minutes, "data_boss_qinglong_boss_qinglong", 6};
}

std::vector<std::string> namesOf(GuildAccount& guild) {
    std::vector<std::string> names;
    for (Account* member : guild.memberAccounts()) names.push_back(member->name);
    return names;
}

// Calls the boss. NPCs as leaders do so without cost for the guild.
void wake(GuildAccount& guild, BossFight& boss, Account& caller) {
    if (!caller["lives"].toBool()) guild.pay(priceOfCall(guild), "帮派资金不足，无法召唤青龙");
    boss.start(guild.level(DragonHall) * 5);
    guild.addLogEntry(caller, GuildAccount::LogEvent::CalledDragon, {caller["name"]});
}

// Adds the boss's death to the guild's log, once for each fight.
void tellOfKiller(Account& account, BossFight& boss) {
    GuildAccount guild = ownGuildOf(account);
    const std::string killer = boss.killerName();
    if (killer.empty() || guild["dragonFell"].toLong() == boss.lastStartDay()) return;
    guild["dragonFell"] = boss.lastStartDay();
    Account& one = account.accounts.account(killer);
    guild.addLogEntry(one, GuildAccount::LogEvent::KilledDragon, {one["name"]});
}

BossFight bossOf(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    BossFight boss(account, formOf(guild.id, namesOf(guild)));
    tellOfKiller(account, boss);
    return boss;
}

Json reply(const std::vector<Json::Entry>& told) {
    return Json::object({{"err", ""}, {"rtnObj", Json::object(told)}});
}

GuildBossStatus stateOf(BossFight& boss) {
    using enum GuildBossStatus;
    return boss.isRunning() ? Open : boss.lastStartDay() == currentDay() ? Ended : NotOpen;
}

Json hall(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    BossFight boss = bossOf(account);
    return reply({{"state", stateOf(boss)},
                  {"createBossCost", priceOfCall(guild)},
                  {"dragonLevel", guild.level(DragonHall) * 5},
                  {"bossAutoTime", guild["bossAutoTime"].toInt(-1)},
                  {"templeLevel", guild.level(DragonHall)},
                  {"curUnionMoney", guild["funds"]},
                  {"jobType", account["guildJob"]}});
}

Json call(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    BossFight boss = bossOf(account);
    requirePost(account, GuildPost::Deputy);
    if (boss.isRunning())
        return reply({{"curUnionMoney", guild["funds"]}, {"result", 2}});  // Another member was faster.
    if (guild.level(DragonHall) < 1 || boss.lastStartDay() == currentDay()) throw RequestRefused{0, "今日青龙堂已结束"};
    wake(guild, boss, account);
    return reply({{"curUnionMoney", guild["funds"]}, {"result", 1}});
}

Json bossState(Account& account) {
    BossFight boss = bossOf(account);
    return reply(
        {{"stateObj", boss.bossReply()}, {"selfStat", boss.playerReply()}, {"playerStat", boss.recentHitsReply()}});
}

Json strike(Account& account) {
    BossFight boss = bossOf(account);
    const Json told = boss.attackReply(Json::array({itemRecord(7, 5, 5)}));
    tellOfKiller(account, boss);
    return told;
}

Json pay(Account& account, const Json& asked) {
    BossFight boss = bossOf(account);
    const int use = asked["use"].toInt();
    const bool helps = boss.applyPurchase(use);
    return reply({{"goldNum", account["gold"]},
                  {"silverNum", account["silver"]},
                  {"isFinish", boss.isRunning() ? 1 : 2},
                  {"isSuccess", int(use == 3 || !helps)},
                  {"selfStat", boss.playerReply()}});
}

Json result(Account& account) {
    BossFight boss = bossOf(account);
    return reply({{"res", boss.endReply()}, {"isFinish", boss.isRunning() ? 1 : 2}, {"awardAry", boss.takeRewards()}});
}

Json ranks(Account& account) {
    return reply({{"topPlayers", bossOf(account).rankingReply(true)}});
}

constexpr int triesADay = 3, chapters = 5;

// A stage of the guild's dungeon. It stores its boss's health and who has hurt it. Members have a few tries a day, and
// each hero fights once.
struct Stage {
    GuildAccount& guild;
    Json row;

    Account::StoredValue kept(StoredName what) const {
        return guild.storedValueFor("stage", fmt::format("{}.{}", row["id"].toInt(), what.text()));
    }
    long long full() const { return designTable("data_card_card").find(row["card"])["base"][0].toLong(); }
    long long life() const { return kept("life").toLong(full()); }
    bool built() const { return row["chapter"].toInt() <= std::max(1, (guild.level(Dungeon) + 1) / 2); }
    bool open() const {
        if (!built()) return false;
        const Json before = designTable("data_union_fuben_union_fuben").find(row["id"].toInt() - 1);
        return before.isNull() || Stage{guild, before}.life() <= 0;
    }
    std::vector<Json> log() const {
        const Json all = kept("log");
        return {all.begin(), all.end()};
    }
    bool hurtBy(const Account& account) const {
        return std::ranges::any_of(log(), [&](const Json& one) { return one["acc"].toString() == account.name; });
    }
    bool hasChestFor(Account& account) const {
        return life() <= 0 && hurtBy(account) && !isAmong(account["guildChests"], row["id"]);
    }
    void hit(Account& account, long long damage) {
        const long long before = life(), done = std::min(before, damage);
        if (done <= 0) return;
        kept("life") = before - done;
        const Json next = designTable("data_union_fuben_union_fuben").find(row["id"].toInt() + 1);
        if (before == done && next["chapter"].toInt() != row["chapter"].toInt())
            guild.addLogEntry(account, GuildAccount::LogEvent::WonDungeon, {account["name"], row["chaptername"]});
        kept("log").append(Json::object({{"type", before == done ? 2 : 1},
                                         {"name", account["name"]},
                                         {"damage", done},
                                         {"roleId", account["id"]},
                                         {"acc", account.name}}));
        Account::StoredValue week = guild.storedValueFor("damage", currentWeek());
        const Json mine = week[account.name];
        week = week.with({{account.name, Json::object({{"blows", mine["blows"].toLong() + 1},
                                                       {"damage", mine["damage"].toLong() + done},
                                                       {"when", nowMs()}})}});
    }
};

Stage stageOf(GuildAccount& guild, const Json& id) {
    const Json row = designTable("data_union_fuben_union_fuben").find(id);
    if (row.isNull()) throw RequestRefused{};
    return {guild, row};
}

// Once a day NPCs fight in the dungeon according to their power. On the first day they have already won the early
// stages.
void helpOut(Account& account, GuildAccount& guild) {
    constexpr int wonBefore = 1003;
    constexpr double eachDay = 0.45;
    if (guild["helped"].toLong() == currentDay()) return;
    const bool first = guild["helped"].isNull();
    guild["helped"] = currentDay();
    const double power = double(std::max(1ll, guild.power()));
    for (const Json& row : designTable("data_union_fuben_union_fuben").rows()) {
        Stage stage{guild, row};
        const Stage next{guild, designTable("data_union_fuben_union_fuben").find(row["id"].toInt() + 1)};
        const bool falls = first && row["id"].toInt() <= wonBefore && next.built();
        if (!stage.open() || (!falls && stage.life() <= 0)) continue;
        for (Account* member : guild.memberAccounts()) {
            if (!(*member)["lives"].toBool() || member->name == account.name) continue;
            const double share = (*member)["attack"].toDouble() / power * (falls ? 2 : eachDay);
            stage.hit(*member,
                      std::min((long long)(double(stage.full()) * share), falls ? stage.life() : stage.life() - 1));
        }
        if (!falls) break;
    }
}

long long triesLeft(Account& account) {
    return triesADay - account.todaysValue("guildDungeon").toLong();
}

Json chapter(Account& account, const Json& asked) {
    GuildAccount guild = ownGuildOf(account);
    helpOut(account, guild);
    const int wanted = std::max(1, asked["type"].toInt());
    int highest = 1;
    std::vector<Json> stages;
    for (const Json& row : designTable("data_union_fuben_union_fuben").rows()) {
        const Stage stage{guild, row};
        const bool open = stage.open(), dead = stage.life() <= 0;
        if (open) highest = std::max(highest, row["chapter"].toInt());
        if (row["chapter"].toInt() != wanted) continue;
        const bool taken = isAmong(account["guildChests"], row["id"]);
        stages.push_back(Json::object({{"id", row["id"]},
                                       {"state", dead   ? GuildStageStatus::Passed
                                                 : open ? GuildStageStatus::Open
                                                        : GuildStageStatus::NotOpen},
                                       {"rewardState", taken                   ? 1
                                                       : stage.hurtBy(account) ? 0
                                                                               : 2},
                                       {"leftHp", stage.life()}}));
    }
    return Json::object({{"err", ""},
                         {"type", std::min(highest, chapters)},
                         {"leftCount", triesLeft(account)},
                         {"copyLevel", guild.level(Dungeon)},
                         {"currentUnionMoney", guild["funds"]},
                         {"jopType", account["guildJob"]},
                         {"fbList", stages}});
}

Json look(Account& account, const Json& asked) {
    GuildAccount guild = ownGuildOf(account);
    const Stage stage = stageOf(guild, asked["id"]);
    std::vector<Json> log = stage.log();
    std::ranges::reverse(log);  // the newest first
    return Json::object({{"err", ""},
                         {"leftHp", stage.life()},
                         {"totalHp", stage.full()},
                         {"isDead", int(stage.life() > 0)},
                         {"leftCount", triesLeft(account)},
                         {"ufbdlist", log}});
}

// Heroes can fight once a day. The player's own figure can fight in every try.
bool hasFought(Account& account, const Json& hero) {
    return !isOwnFigure(hero) && account.todaysValue("guildHeroes").has(hero["_id"].toString());
}

Json heroes(Account& account) {
    ownGuildOf(account);
    std::vector<Json> all;
    for (const Json& hero : account.itemsIn(BagKind::Hero))
        all.push_back(Json::object({{"cardId", hero["_id"]},
                                    {"resId", hero["resId"]},
                                    {"cls", hero["cls"]},
                                    {"level", hero["level"]},
                                    {"star", hero["star"]},
                                    {"pos", battleCellOf(hero)},
                                    {"isUse", int(hasFought(account, hero))}}));
    return Json::object({{"err", ""}, {"state", 0}, {"cardsList", all}});
}

Json fullForSpoils(const Json& bags) {
    return Json::object({{"0", 1}, {"1", bags}});
}
Json fight(Account& account, const Json& asked) {
    constexpr int refused = 2;
    GuildAccount guild = ownGuildOf(account);
    Stage stage = stageOf(guild, asked["id"]);
    const std::string squad = asked["fmt"].toString();
    const auto used = [&](const auto& hero) { return hasFought(account, account.findItem(BagKind::Hero, hero.first)); };
    std::vector<Json> gains = {itemRecord(7, 2, 10000 + account["level"].toLong() * 300)};
    for (std::ptrdiff_t i = 0; i < stage.row["dropnum"].toInt(); ++i)
        gains.push_back(itemRecord(stage.row["dropTypes"][i], stage.row["dropIds"][i], 2));
    if (triesLeft(account) <= 0 || !stage.open() || stage.life() <= 0 || std::ranges::any_of(squadCells(squad), used))
        return Json::object({{"0", refused}});
    const BattleOutcome told = simulateBattle({.seed = nextBattleSeed(account),
                                               .maxRounds = 5,
                                               .ownFighters = squadFighters(account, squad),
                                               .enemies = {0, bossFighter(stage.row["card"].toInt(), stage.life())},
                                               .enemyScale = 1.4});
    const long long damage = totalDamage(told);
    stage.hit(account, damage);
    for (const auto& [hero, cell] : squadCells(squad))
        account.todaysValue("guildHeroes") = account.todaysValue("guildHeroes").with({{hero, 1}});
    account.todaysValue("guildDungeon") = account.todaysValue("guildDungeon").toLong() + 1;
    account.addRewards(gains);
    return Json::object({{"0", ""}, {"2", Json::array({Json::parse(told.record)})}, {"3", damage}, {"4", gains}});
}

Json inPacket(const Json& full) {
    return Json::object({{"err", ""}, {"packet", full}});
}
Json open(Account& account, const Json& asked) {
    GuildAccount guild = ownGuildOf(account);
    const Stage stage = stageOf(guild, asked["id"]);
    if (!stage.hasChestFor(account)) throw RequestRefused{};
    account.addRewards(rewardCentreItemsFrom(stage.row, rewardColumns));
    account["guildChests"].append(asked["id"]);
    return inPacket(Json::array({}));
}

Json damage(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    std::vector<Json> all;
    for (const auto& [who, done] : guild.storedValueFor("damage", currentWeek()).entries()) {
        Account& one = account.accounts.account(who.toString());
        all.push_back(Json::object({{"acc", who},
                                    {"name", one["name"]},
                                    {"roleLevel", one["level"]},
                                    {"attackNum", done["blows"]},
                                    {"attackHp", done["damage"]},
                                    {"createTime", done["when"]}}));
    }
    return Json::object({{"err", ""}, {"hurtList", all}});
}

// Guilds can choose a time at which their boss appears by itself, once a day.
long long nextDragon(Account& account) {
    long long first = never;
    for (const Json& id : account.accounts.shared()["guilds"])
        if (const int time = GuildAccount(account.accounts, id.toInt())["bossAutoTime"].toInt(-1); time >= 0)
            first = std::min(first, nextWeekdayTime(EveryDay, time / 60, time % 60));
    return first;
}

// Whether the boss appears by itself. The funds of a player's guild are not spent while the player is away.
bool canCall(GuildAccount& guild) {
    Account& leader = guild.leader();
    return leader["lives"].toBool() ||
           (guild["funds"].toLong() >= priceOfCall(guild) && nowSeconds() - lastSeen(leader) < secondsPerDay);
}

void callDragons(Account& account) {
    for (const Json& id : account.accounts.shared()["guilds"]) {
        GuildAccount guild(account.accounts, id.toInt());
        if (guild["bossAutoTime"].toLong(-1) * 60 != secondOfDay() || guild.memberAccounts().empty()) continue;
        BossFight boss(account, formOf(guild.id, namesOf(guild)));
        if (guild.level(DragonHall) > 0 && boss.lastStartDay() != currentDay() && canCall(guild))
            wake(guild, boss, guild.actingLeader());
    }
}

// The next time at which the fight against a guild's boss is settled.
long long bossOver(Account& account) {
    long long first = never;
    for (const Json& id : account.accounts.shared()["guilds"])
        if (const long long end = BossFight(account, formOf(id.toInt())).settlesAtMs(); end > nowMs())
            first = std::min(first, end);
    return first;
}

void payForBosses(Account& account) {
    for (const Json& id : account.accounts.shared()["guilds"]) {
        GuildAccount guild(account.accounts, id.toInt());
        if (BossFight(account, formOf(guild.id)).settlesAtMs() <= nowMs())
            BossFight(account, formOf(guild.id, namesOf(guild))).setRewardsAside();
    }
}

// Ends the week of the dungeon: rewards members for their damage, gives them chests that they have not opened, and
// restores all bosses.
void payForDungeon(Account& account) {
    constexpr int reason = 17;
    const Json stages = designTable("data_union_fuben_union_fuben").rows();
    std::vector<GuildAccount> guilds;
    for (const Json& id : account.accounts.shared()["guilds"]) guilds.emplace_back(account.accounts, id.toInt());
    for (Account* one : realPlayers(account)) {
        long long damage = 0;
        std::vector<Json> things;
        const auto add = [&](const Json& row, const ItemStackColumns& columns) {
            for (const Json& thing : rewardCentreItemsFrom(row, columns)) things.push_back(thing);
        };
        for (GuildAccount& guild : guilds) {  // The account may have changed guilds.
            damage += guild.storedValueFor("damage", currentWeek())[one->name]["damage"].toLong();
            for (const Json& row : stages)
                if (Stage{guild, row}.hasChestFor(*one)) {
                    add(row, rewardColumns);
                    (*one)["guildChests"].append(row["id"]);
                }
        }
        const Json band = designTable("data_union_fubenjiangli_union_fubenjiangli").firstWhere([=](const Json& row) {
            return damage > 0 && damage >= row["damage"].toLong();
        });
        add(band, {"type", "itemid", "num"});
        if (!things.empty()) addToRewardCentre(*one, reason, things);
    }
    for (GuildAccount& guild : guilds)
        for (const Json& row : stages)
            if (const Stage stage{guild, row}; stage.life() < stage.full())
                stage.kept("life") = stage.kept("log") = Json();
}

}  // namespace

int guildBossStateOf(Account& account) {
    const int number = account["guild"].toInt();
    if (number == 0) return 0;
    // The fight is checked without its members first, because this is called often.
    BossFight boss(account, formOf(number));
    if (boss.isRunning()) bossOf(account);
    return int(stateOf(boss));
}

const StoredNamesRegistration guildEventsKeeps = {"guildChests",  "guildDungeon", "guildHeroes", "helped",
                                                  "bossAutoTime", "dragonFell",   "stage",       "damage"};
const HandlerRegistration guildEventsAnswers = {{"union.bossHistory", hall},
                                                {"union.bossCreate", call},
                                                {"union.bossState", bossState},
                                                {"union.bossPve", strike},
                                                {"union.bossPay", pay},
                                                {"union.bossResult", result},
                                                {"union.bossTop", ranks},
                                                {"union.enterUnionCopy", chapter},
                                                {"union.querySingleCopy", look},
                                                {"union.chooseCard", heroes},
                                                {"union.unionFBfight", {fight, fullForSpoils}},
                                                {"union.receiveRewards", {open, inPacket}},
                                                {"union.showHurtList", damage}};
const DeadlineRegistration guildEventsEndings = {
    {nextDragon, callDragons}, {bossOver, payForBosses}, {[](Account&) { return endOfPeriod(Sunday); }, payForDungeon}};

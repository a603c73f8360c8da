#include <algorithm>

#include "standin/BossFight.h"
#include "standin/Design.h"
#include "standin/Endings.h"
#include "standin/Fight.h"
#include "standin/Guild.h"
#include "standin/LineUp.h"
#include "standin/Rivals.h"
#include "standin/Social.h"
#include "standin/Welfare.h"

// What the members of a guild fight together: its boss, and the bosses of its dungeon.
namespace {

using enum GUILD_BUILD_TYPE;

// The boss

constexpr int dragon = 4902, minutes = 20;

long long priceOfCall(GuildAccount& guild) {
    return 4000ll * std::max(1, guild.level(qinglong));
}

BossFight::Form formOf(int guild, std::vector<std::string> crowd = {}) {
    return {fmt::format("guild{}", guild), dragon, std::move(crowd), minutes, "data_boss_qinglong_boss_qinglong", 6};
}

std::vector<std::string> namesOf(GuildAccount& guild) {
    std::vector<std::string> names;
    for (Account* member : guild.members()) names.push_back(member->name);
    return names;
}

// Leaders who live here pay for it themselves.
void wake(GuildAccount& guild, BossFight& boss, Account& caller) {
    if (!caller["lives"].toBool()) guild.spend(priceOfCall(guild), "帮派资金不足，无法召唤青龙");
    boss.wake(guild.level(qinglong) * 5);
    guild.note(caller, GuildAccount::News::CalledDragon, {caller["name"]});
}

// Told once, however it became known.
void tellOfKiller(Account& account, BossFight& boss) {
    GuildAccount guild = guildOf(account);
    const std::string killer = boss.killer();
    if (killer.empty() || guild["dragonFell"].toLong() == boss.wokeOn()) return;
    guild["dragonFell"] = boss.wokeOn();
    Account& one = account.all.of(killer);
    guild.note(one, GuildAccount::News::KilledDragon, {one["name"]});
}

BossFight bossOf(Account& account) {
    GuildAccount guild = guildOf(account);
    BossFight boss(account, formOf(guild.id, namesOf(guild)));
    tellOfKiller(account, boss);
    return boss;
}

Value reply(const std::vector<Value::Entry>& told) {
    return Value::object({{"err", ""}, {"rtnObj", Value::object(told)}});
}

GUILD_QL_CHALLENGE_STATE stateOf(BossFight& boss) {
    using enum GUILD_QL_CHALLENGE_STATE;
    return boss.awake() ? hasOpen : boss.wokeOn() == today() ? hasEnd : notOpen;
}

Value hall(Account& account) {
    GuildAccount guild = guildOf(account);
    BossFight boss = bossOf(account);
    return reply({{"state", stateOf(boss)},
                  {"createBossCost", priceOfCall(guild)},
                  {"dragonLevel", guild.level(qinglong) * 5},
                  {"bossAutoTime", guild["bossAutoTime"].toInt(-1)},
                  {"templeLevel", guild.level(qinglong)},
                  {"curUnionMoney", guild["funds"]},
                  {"jobType", account["guildJob"]}});
}

Value call(Account& account) {
    GuildAccount guild = guildOf(account);
    BossFight boss = bossOf(account);
    needsPost(account, GUILD_JOB_TYPE::assistant);
    if (boss.awake()) return reply({{"curUnionMoney", guild["funds"]}, {"result", 2}});  // somebody was quicker
    if (guild.level(qinglong) < 1 || boss.wokeOn() == today()) throw Refused{0, "今日青龙堂已结束"};
    wake(guild, boss, account);
    return reply({{"curUnionMoney", guild["funds"]}, {"result", 1}});
}

Value bossState(Account& account) {
    BossFight boss = bossOf(account);
    return reply({{"stateObj", boss.boss()}, {"selfStat", boss.standing()}, {"playerStat", boss.blows()}});
}

Value strike(Account& account) {
    BossFight boss = bossOf(account);
    const Value told = boss.strike(Value::array({prize(7, 5, 5)}));
    tellOfKiller(account, boss);
    return told;
}

Value pay(Account& account, const Value& asked) {
    BossFight boss = bossOf(account);
    const int use = asked["use"].toInt();
    const bool helps = boss.pay(use);
    return reply({{"goldNum", account["gold"]},
                  {"silverNum", account["silver"]},
                  {"isFinish", boss.awake() ? 1 : 2},
                  {"isSuccess", int(use == 3 || !helps)},
                  {"selfStat", boss.standing()}});
}

Value result(Account& account) {
    BossFight boss = bossOf(account);
    return reply({{"res", boss.end()}, {"isFinish", boss.awake() ? 1 : 2}, {"awardAry", boss.prizes()}});
}

Value ranks(Account& account) {
    return reply({{"topPlayers", bossOf(account).ranks(true)}});
}

// The dungeon. A stage keeps its life, and who has hurt it; members have so many tries a day, and send each hero once.

constexpr int triesADay = 3, chapters = 5;

struct Stage {
    GuildAccount& guild;
    Value row;

    Account::Kept kept(Name what) const {
        return guild.at("stage", fmt::format("{}.{}", row["id"].toInt(), what.text()));
    }
    long long full() const { return design("data_card_card").find(row["card"])["base"][0].toLong(); }
    long long life() const { return kept("life").toLong(full()); }
    bool built() const { return row["chapter"].toInt() <= std::max(1, (guild.level(fuben) + 1) / 2); }
    bool open() const {
        if (!built()) return false;
        const Value before = design("data_union_fuben_union_fuben").find(row["id"].toInt() - 1);
        return before.isNull() || Stage{guild, before}.life() <= 0;
    }
    std::vector<Value> log() const {
        const Value all = kept("log");
        return {all.begin(), all.end()};
    }
    bool hurtBy(const Account& account) const {
        return std::ranges::any_of(log(), [&](const Value& one) { return one["acc"].toString() == account.name; });
    }
    bool hasChestFor(Account& account) const {
        return life() <= 0 && hurtBy(account) && !isAmong(account["guildChests"], row["id"]);
    }
    void hit(Account& account, long long damage) {
        const long long before = life(), done = std::min(before, damage);
        if (done <= 0) return;
        kept("life") = before - done;
        const Value next = design("data_union_fuben_union_fuben").find(row["id"].toInt() + 1);
        if (before == done && next["chapter"].toInt() != row["chapter"].toInt())
            guild.note(account, GuildAccount::News::WonDungeon, {account["name"], row["chaptername"]});
        kept("log").add(Value::object({{"type", before == done ? 2 : 1},
                                       {"name", account["name"]},
                                       {"damage", done},
                                       {"roleId", account["id"]},
                                       {"acc", account.name}}));
        Account::Kept week = guild.at("damage", thisWeek());
        const Value mine = week[account.name];
        week = week.with({{account.name, Value::object({{"blows", mine["blows"].toLong() + 1},
                                                        {"damage", mine["damage"].toLong() + done},
                                                        {"when", moment()}})}});
    }
};

Stage stageOf(GuildAccount& guild, const Value& id) {
    const Value row = design("data_union_fuben_union_fuben").find(id);
    if (row.isNull()) throw Refused{};
    return {guild, row};
}

// The others go there once a day, each as strong as he is. What they won before anybody came to know them leaves
// something to do.
void helpOut(Account& account, GuildAccount& guild) {
    constexpr int wonBefore = 1003;
    constexpr double eachDay = 0.45;
    if (guild["helped"].toLong() == today()) return;
    const bool first = guild["helped"].isNull();
    guild["helped"] = today();
    const double power = double(std::max(1ll, guild.power()));
    for (const Value& row : design("data_union_fuben_union_fuben").rows()) {
        Stage stage{guild, row};
        const Stage next{guild, design("data_union_fuben_union_fuben").find(row["id"].toInt() + 1)};
        const bool falls = first && row["id"].toInt() <= wonBefore && next.built();
        if (!stage.open() || (!falls && stage.life() <= 0)) continue;
        for (Account* member : guild.members()) {
            if (!(*member)["lives"].toBool() || member->name == account.name) continue;
            const double share = (*member)["attack"].toDouble() / power * (falls ? 2 : eachDay);
            stage.hit(*member,
                      std::min((long long)(double(stage.full()) * share), falls ? stage.life() : stage.life() - 1));
        }
        if (!falls) break;
    }
}

long long triesLeft(Account& account) {
    return triesADay - account.today("guildDungeon").toLong();
}

Value chapter(Account& account, const Value& asked) {
    GuildAccount guild = guildOf(account);
    helpOut(account, guild);
    const int wanted = std::max(1, asked["type"].toInt());
    int highest = 1;
    std::vector<Value> stages;
    for (const Value& row : design("data_union_fuben_union_fuben").rows()) {
        const Stage stage{guild, row};
        const bool open = stage.open(), dead = stage.life() <= 0;
        if (open) highest = std::max(highest, row["chapter"].toInt());
        if (row["chapter"].toInt() != wanted) continue;
        const bool taken = isAmong(account["guildChests"], row["id"]);
        stages.push_back(Value::object({{"id", row["id"]},
                                        {"state", dead   ? FUBEN_STATE::hasPass
                                                  : open ? FUBEN_STATE::hasOpen
                                                         : FUBEN_STATE::notOpen},
                                        {"rewardState", taken                   ? 1
                                                        : stage.hurtBy(account) ? 0
                                                                                : 2},
                                        {"leftHp", stage.life()}}));
    }
    return Value::object({{"err", ""},
                          {"type", std::min(highest, chapters)},
                          {"leftCount", triesLeft(account)},
                          {"copyLevel", guild.level(fuben)},
                          {"currentUnionMoney", guild["funds"]},
                          {"jopType", account["guildJob"]},
                          {"fbList", stages}});
}

Value look(Account& account, const Value& asked) {
    GuildAccount guild = guildOf(account);
    const Stage stage = stageOf(guild, asked["id"]);
    std::vector<Value> log = stage.log();
    std::ranges::reverse(log);  // the newest first
    return Value::object({{"err", ""},
                          {"leftHp", stage.life()},
                          {"totalHp", stage.full()},
                          {"isDead", int(stage.life() > 0)},
                          {"leftCount", triesLeft(account)},
                          {"ufbdlist", log}});
}

// Heroes fight once a day, and the player himself as often as he may.
bool hasFought(Account& account, const Value& hero) {
    return !isOwnFigure(hero) && account.today("guildHeroes").has(hero["_id"].toString());
}

Value heroes(Account& account) {
    guildOf(account);
    std::vector<Value> all;
    for (const Value& hero : account.list(BAG_TYPE::xiake))
        all.push_back(Value::object({{"cardId", hero["_id"]},
                                     {"resId", hero["resId"]},
                                     {"cls", hero["cls"]},
                                     {"level", hero["level"]},
                                     {"star", hero["star"]},
                                     {"pos", cellOf(hero)},
                                     {"isUse", int(hasFought(account, hero))}}));
    return Value::object({{"err", ""}, {"state", 0}, {"cardsList", all}});
}

Value fullForSpoils(const Value& bags) {
    return Value::object({{"0", 1}, {"1", bags}});
}
Value fight(Account& account, const Value& asked) {
    constexpr int refused = 2;
    GuildAccount guild = guildOf(account);
    Stage stage = stageOf(guild, asked["id"]);
    const std::string squad = asked["fmt"].toString();
    const auto used = [&](const auto& hero) { return hasFought(account, account.find(BAG_TYPE::xiake, hero.first)); };
    std::vector<Value> gains = {prize(7, 2, 10000 + account["level"].toLong() * 300)};
    for (std::ptrdiff_t i = 0; i < stage.row["dropnum"].toInt(); ++i)
        gains.push_back(prize(stage.row["dropTypes"][i], stage.row["dropIds"][i], 2));
    if (triesLeft(account) <= 0 || !stage.open() || stage.life() <= 0 || std::ranges::any_of(placesIn(squad), used))
        return Value::object({{"0", refused}});
    const Fought told = fought({.seed = nextFight(account),
                                .rounds = 5,
                                .own = warriorsIn(account, squad),
                                .enemies = {0, bossWith(stage.row["card"].toInt(), stage.life())},
                                .large = 1.4});
    const long long damage = damageIn(told);
    stage.hit(account, damage);
    for (const auto& [hero, cell] : placesIn(squad))
        account.today("guildHeroes") = account.today("guildHeroes").with({{hero, 1}});
    account.today("guildDungeon") = account.today("guildDungeon").toLong() + 1;
    account.give(gains);
    return Value::object({{"0", ""}, {"2", Value::array({Value::parse(told.record)})}, {"3", damage}, {"4", gains}});
}

Value inPacket(const Value& full) {
    return Value::object({{"err", ""}, {"packet", full}});
}
Value open(Account& account, const Value& asked) {
    GuildAccount guild = guildOf(account);
    const Stage stage = stageOf(guild, asked["id"]);
    if (!stage.hasChestFor(account)) throw Refused{};
    account.give(thingsIn(stage.row, rewardColumns));
    account["guildChests"].add(asked["id"]);
    return inPacket(Value::array({}));
}

Value damage(Account& account) {
    GuildAccount guild = guildOf(account);
    std::vector<Value> all;
    for (const auto& [who, done] : guild.at("damage", thisWeek()).entries()) {
        Account& one = account.all.of(who.toString());
        all.push_back(Value::object({{"acc", who},
                                     {"name", one["name"]},
                                     {"roleLevel", one["level"]},
                                     {"attackNum", done["blows"]},
                                     {"attackHp", done["damage"]},
                                     {"createTime", done["when"]}}));
    }
    return Value::object({{"err", ""}, {"hurtList", all}});
}

// At their hour, and at their end

// Where a guild has chosen an hour, its dragon comes by itself, once a day.
long long nextDragon(Account& account) {
    long long first = never;
    for (const Value& id : account.all.shared()["guilds"])
        if (const int time = GuildAccount(account.all, id.toInt())["bossAutoTime"].toInt(-1); time >= 0)
            first = std::min(first, next(EveryDay, time / 60, time % 60));
    return first;
}

// What a player's guild has is not spent while he stays away.
bool canCall(GuildAccount& guild) {
    Account& leader = guild.leader();
    return leader["lives"].toBool() ||
           (guild["funds"].toLong() >= priceOfCall(guild) && seconds() - lastSeen(leader) < aDay);
}

void callDragons(Account& account) {
    for (const Value& id : account.all.shared()["guilds"]) {
        GuildAccount guild(account.all, id.toInt());
        if (guild["bossAutoTime"].toLong(-1) * 60 != secondOfDay() || guild.members().empty()) continue;
        BossFight boss(account, formOf(guild.id, namesOf(guild)));
        if (guild.level(qinglong) > 0 && boss.wokeOn() != today() && canCall(guild)) wake(guild, boss, guild.officer());
    }
}

// The first of the guilds' bosses that is over.
long long bossOver(Account& account) {
    long long first = never;
    for (const Value& id : account.all.shared()["guilds"])
        if (const long long end = BossFight(account, formOf(id.toInt())).settled(); end > moment())
            first = std::min(first, end);
    return first;
}

void payForBosses(Account& account) {
    for (const Value& id : account.all.shared()["guilds"]) {
        GuildAccount guild(account.all, id.toInt());
        if (BossFight(account, formOf(guild.id)).settled() <= moment())
            BossFight(account, formOf(guild.id, namesOf(guild))).settle();
    }
}

// The dungeon pays for what somebody did to its bosses in a week, and gives him the chests that he has not opened. Then
// the bosses are all there again; each has one chest for everybody, however often he falls.
void payForDungeon(Account& account) {
    constexpr int reason = 17;
    const Value stages = design("data_union_fuben_union_fuben").rows();
    std::vector<GuildAccount> guilds;
    for (const Value& id : account.all.shared()["guilds"]) guilds.emplace_back(account.all, id.toInt());
    for (Account* one : players(account)) {
        long long damage = 0;
        std::vector<Value> things;
        const auto add = [&](const Value& row, const RewardColumns& columns) {
            for (const Value& thing : thingsIn(row, columns)) things.push_back(thing);
        };
        for (GuildAccount& guild : guilds) {  // he may have left it since
            damage += guild.at("damage", thisWeek())[one->name]["damage"].toLong();
            for (const Value& row : stages)
                if (Stage{guild, row}.hasChestFor(*one)) {
                    add(row, rewardColumns);
                    (*one)["guildChests"].add(row["id"]);
                }
        }
        const Value band = design("data_union_fubenjiangli_union_fubenjiangli").first([=](const Value& row) {
            return damage > 0 && damage >= row["damage"].toLong();
        });
        add(band, {"type", "itemid", "num"});
        if (!things.empty()) setAside(*one, reason, things);
    }
    for (GuildAccount& guild : guilds)
        for (const Value& row : stages)
            if (const Stage stage{guild, row}; stage.life() < stage.full())
                stage.kept("life") = stage.kept("log") = Value();
}

}  // namespace

int guildBossState(Account& account) {
    const int number = account["guild"].toInt();
    if (number == 0) return 0;
    // Without its crowd, since this is asked often.
    BossFight boss(account, formOf(number));
    if (boss.awake()) bossOf(account);
    return int(stateOf(boss));
}

const Keeps guildEventsKeeps = {"guildChests",  "guildDungeon", "guildHeroes", "helped",
                                "bossAutoTime", "dragonFell",   "stage",       "damage"};
const Answers guildEventsAnswers = {{"union.bossHistory", hall},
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
const Endings guildEventsEndings = {
    {nextDragon, callDragons}, {bossOver, payForBosses}, {[](Account&) { return endOf(Sunday); }, payForDungeon}};

/*
 * Runs the two fights that guild members share: a boss that is called at most once a day, and a
 * dungeon whose stages keep their damage until the week ends. Requests about the boss go through
 * updatedBoss, which opens the guild's BossFight with its members and logs a death that is not
 * logged yet. In the dungeon, players and simulated NPCs both hurt a stage through
 * DungeonStage::dealDamage, which feeds its health, its log and the weekly damage. Chests and
 * weekly rewards are derived from these records, so the weekly settlement must hand out rewards
 * before it clears the stages. Deadlines at the end call bosses at chosen times and settle both
 * fights.
 */
#include <algorithm>

#include "data/FighterDefinition.h"
#include "data/Price.h"
#include "standin/BattleSetup.h"
#include "standin/BossFight.h"
#include "standin/DeadlineRegistration.h"
#include "standin/DesignTables.h"
#include "standin/Guild.h"
#include "standin/LineUp.h"
#include "standin/Opponents.h"
#include "standin/RewardCentre.h"
#include "standin/Rewards.h"
#include "standin/Social.h"

// What guild members fight together: the guild's boss, and the bosses of its dungeon.
namespace {

using enum GuildBuilding;

constexpr int maxFightMinutes = 20;

// Grows with the hall: at level 3 the boss costs 12000. Level 0 is priced like level 1.
long long dragonPrice(const GuildAccount& guild) {
    return 4000ll * std::max(1, guild.level(DragonHall));
}

// The name keeps the fights of different guilds apart. The crowd can be left out where only the
// state or the time of a fight is wanted, which saves loading all members.
BossFight::Settings bossSettings(int guild, std::vector<std::string> crowd = {}) {
    return {.name = fmt::format("guild{}", guild),
            .bossId = guildBossHeroId,
            .members = std::move(crowd),
            .maxMinutes = maxFightMinutes,
            .rewardTable = "data_boss_qinglong_boss_qinglong",
            .rankRewardReason = 6};
}

std::vector<std::string> memberNames(const GuildAccount& guild) {
    std::vector<std::string> names;
    for (const Account* member : guild.memberAccounts()) names.push_back(member->name);
    return names;
}

// Calls the boss. NPCs as leaders do so without cost for the guild.
void callDragon(GuildAccount& guild, BossFight& boss, const Account& caller) {
    // Neither the level of the hall nor the day is checked here; both callers do so beforehand.
    // The payment comes before the start, so the boss is not started ahead of it.
    if (!isNpc(caller)) guild.pay(dragonPrice(guild), "帮派资金不足，无法召唤青龙");
    // A hall of level 3 calls a boss of level 15. dragonHallReply announces the level with the
    // same formula.
    boss.start(guild.level(DragonHall) * 5);
    guild.addLogEntry(caller, GuildAccount::LogEvent::CalledDragon, {caller["name"]});
}

// Adds the boss's death to the guild's log, once for each fight.
void logDragonDeath(Account& account, const BossFight& boss) {
    GuildAccount guild = ownGuildOf(account);
    const std::string killer = boss.killerName();
    // `dragonFell` holds the start day of the last fight whose end was logged. As a guild's boss
    // is called only once a day, the day identifies the fight, and this function can be called as
    // often as needed.
    if (killer.empty() || guild["dragonFell"].toLong() == boss.lastStartDay()) return;
    guild["dragonFell"] = boss.lastStartDay();
    const Account& one = account.accounts().account(killer);
    guild.addLogEntry(one, GuildAccount::LogEvent::KilledDragon, {one["name"]});
}

// The usual way to a player's boss fight. It also catches up on the log entry for a death, so
// handlers that only read the fight need not care about it.
BossFight updatedBoss(Account& account) {
    const GuildAccount guild = ownGuildOf(account);
    BossFight boss(account, bossSettings(guild.id, memberNames(guild)));
    logDragonDeath(account, boss);
    return boss;
}

GuildBossStatus bossStatus(const BossFight& boss) {
    using enum GuildBossStatus;
    // A running fight is open whatever the day. Only when it is over does the start day decide
    // between ended for today and not yet called.
    return boss.isRunning() ? Open : boss.lastStartDay() == currentDay() ? Ended : NotOpen;
}

Json dragonHallReply(Account& account) {
    const GuildAccount guild = ownGuildOf(account);
    const BossFight boss = updatedBoss(account);
    return guildReply(Json::object({{"state", bossStatus(boss)},
                                    {"createBossCost", dragonPrice(guild)},
                                    {"dragonLevel", guild.level(DragonHall) * 5},
                                    {"bossAutoTime", guild["bossAutoTime"].toInt(noAutoTime)},
                                    {"templeLevel", guild.level(DragonHall)},
                                    {"curUnionMoney", guild["funds"]},
                                    {"jobType", account["guildJob"]}}));
}

Json callDragonByPlayer(Account& account) {
    GuildAccount guild = ownGuildOf(account);
    BossFight boss = updatedBoss(account);
    requirePost(account, GuildPost::Deputy);
    // This is not refused but answered with `result` 2 and the present funds, and the guild
    // doesn't pay twice. `result` 1 means that this player called the boss.
    if (boss.isRunning())
        // Another member was faster.
        return guildReply(Json::object({{"curUnionMoney", guild["funds"]}, {"result", 2}}));
    // A hall that is not built has level 0 and can't call a boss.
    if (guild.level(DragonHall) < 1 || boss.lastStartDay() == currentDay()) throw RequestRefused{"今日青龙堂已结束"};
    callDragon(guild, boss, account);
    return guildReply(Json::object({{"curUnionMoney", guild["funds"]}, {"result", 1}}));
}

Json bossFightReply(Account& account) {
    BossFight boss = updatedBoss(account);
    return guildReply(Json::object(
        {{"stateObj", boss.bossReply()}, {"selfStat", boss.playerReply()}, {"playerStat", boss.takeRecentHits()}}));
}

Json attackBoss(Account& account) {
    BossFight boss = updatedBoss(account);
    const Json reply = boss.attack(Json::array({itemRecord(Currency::Prestige, 5)}));
    // updatedBoss looked for a death before this attack, so a boss that fell to this very hit
    // needs a second look.
    logDragonDeath(account, boss);
    return reply;
}

Json buyHelp(Account& account, const Json& parameters) {
    BossFight boss = updatedBoss(account);
    const int use = parameters["use"].toInt();
    // Must come before the reply is built, which shows the gold and silver left after the
    // purchase.
    const bool helps = boss.buyHelp(use);
    // In spite of the key's name, `isSuccess` is 0 for a successful boost. After a revival it is always 1.
    return guildReply(Json::object({{"goldNum", account["gold"]},
                                    {"silverNum", account["silver"]},
                                    {"isFinish", boss.isRunning() ? 1 : 2},
                                    {"isSuccess", int(use == BossFight::Revival || !helps)},
                                    {"selfStat", boss.playerReply()}}));
}

Json bossResultReply(Account& account) {
    BossFight boss = updatedBoss(account);
    // The values in braces are evaluated from left to right, so endReply is asked before
    // takeRewards.
    return guildReply(Json::object(
        {{"res", boss.endReply()}, {"isFinish", boss.isRunning() ? 1 : 2}, {"awardAry", boss.takeRewards()}}));
}

Json bossRankingReply(Account& account) {
    return guildReply(Json::object({{"topPlayers", updatedBoss(account).rankingReply(true)}}));
}

constexpr int maxTriesPerDay = 3, chapterCount = 5;

// A stage of the guild's dungeon. It stores its boss's health and who has hurt it. Members have a few tries a day, and
// each hero fights once.
struct DungeonStage {
    // A reference, so a stage must not outlive the guild object it was made with. The const
    // methods still change the guild's stored values through it.
    GuildAccount& guild;
    Json row;

    // All stages share the guild's "stage" values and are told apart by their id: the health of
    // stage 1003 is under "1003.life".
    Account::StoredValue storedValue(StoredName what) const {
        return guild.storedValueFor("stage", fmt::format("{}.{}", row["id"].toInt(), what.text()));
    }
    long long maxHealth() const { return designTable("data_card_card").find(row["card"])["base"][0].toLong(); }
    // Without a stored value the boss is unhurt, so clearing the value restores it. A stored 0
    // means dead and must not be confused with that.
    long long health() const { return storedValue("life").toLong(maxHealth()); }
    // Every second level of the dungeon adds a chapter: level 1 gives chapter 1, level 3 chapter 2
    // and level 5 chapter 3. The first chapter is there even at level 0.
    bool isBuilt() const { return row["chapter"].toInt() <= std::max(1, (guild.level(Dungeon) + 1) / 2); }
    bool isOpen() const {
        if (!isBuilt()) return false;
        // The stage before is found by its id less one, and a stage without such a row counts as
        // the first. The ids must therefore follow each other without gaps.
        const Json before = designTable("data_union_fuben_union_fuben").find(row["id"].toInt() - 1);
        return before.isNull() || DungeonStage{guild, before}.health() <= 0;
    }
    std::vector<Json> log() const {
        const Json all = storedValue("log");
        return {all.begin(), all.end()};
    }
    // Goes by the account's name in the stage's log, so the log must be kept until the chests are
    // given out.
    bool wasHurtBy(const Account& account) const {
        return std::ranges::any_of(log(), [&](const Json& one) { return one["acc"].toString() == account.name; });
    }
    // A chest needs a dead boss, a hit of one's own and no earlier opening. The size of the hit
    // doesn't matter.
    bool hasChestFor(const Account& account) const {
        return health() <= 0 && wasHurtBy(account) && !isAmong(account["guildChests"], row["id"]);
    }
    void dealDamage(const Account& account, long long damage) {
        // Damage counts only as far as there is health: 500 against a boss with 300 left is
        // recorded as 300, and `before == done` then marks the killing blow.
        const long long before = health(), done = std::min(before, damage);
        // Hits without effect and hits on a dead boss leave no trace, so they give no claim to a
        // chest.
        if (done <= 0) return;
        storedValue("life") = before - done;
        // The guild's log mentions only the fall of a chapter's last boss, recognised by the next
        // id belonging to another chapter.
        const Json next = designTable("data_union_fuben_union_fuben").find(row["id"].toInt() + 1);
        if (before == done && next["chapter"].toInt() != row["chapter"].toInt())
            guild.addLogEntry(account, GuildAccount::LogEvent::WonDungeon, {account["name"], row["chaptername"]});
        storedValue("log").append(Json::object({{"type", before == done ? 2 : 1},
                                                {"name", account["name"]},
                                                {"damage", done},
                                                {"roleId", account["id"]},
                                                {"acc", account.name}}));
        // Stored under the number of the week, so the sums of a new week start empty. After a
        // first blow of 200, another of 300 gives 2 blows and 500 damage.
        Account::StoredValue week = guild.storedValueFor("damage", currentWeek());
        const Json mine = week[account.name];
        week = week.with({{account.name, Json::object({{"blows", mine["blows"].toLong() + 1},
                                                       {"damage", mine["damage"].toLong() + done},
                                                       {"when", nowMs()}})}});
    }
};

// The stage refers to the guild that is passed in, so the caller has to keep it while using the
// stage.
DungeonStage requestedStage(GuildAccount& guild, const Json& id) {
    const Json row = designTable("data_union_fuben_union_fuben").find(id);
    if (row.isNull()) throw RequestRefused{};
    return {guild, row};
}

// Once a day NPCs fight in the dungeon according to their power. On the first day they have already won the early
// stages.
void simulateNpcFights(const Account& account, GuildAccount& guild) {
    // On the first day the stages up to this id fall, as long as the stage after them is built.
    constexpr int wonBefore = 1003;
    constexpr double eachDay = 0.45;
    // The day is marked before the fights, so further requests on the same day skip them.
    if (guild["helped"].toLong() == currentDay()) return;
    // Has to be read before the next line, which overwrites the value that tells the first day.
    const bool first = guild["helped"].isNull();
    guild["helped"] = currentDay();
    // At least 1, because the attack of each member is divided by it.
    const double power = double(std::max(1ll, guild.power()));
    for (const Json& row : designTable("data_union_fuben_union_fuben").rows()) {
        DungeonStage stage{guild, row};
        const DungeonStage next{guild, designTable("data_union_fuben_union_fuben").find(row["id"].toInt() + 1)};
        const bool falls = first && row["id"].toInt() <= wonBefore && next.isBuilt();
        if (!stage.isOpen() || (!falls && stage.health() <= 0)) continue;
        for (const Account* member : guild.memberAccounts()) {
            if (!isNpc(*member) || member->name == account.name) continue;
            // An NPC with 200 of the guild's 1000 power takes 9 percent of the full health on a
            // normal day and 40 percent from a stage that is to fall. The factor 2 lets NPCs win
            // alone if they have at least about half of the power.
            const double share = (*member)["attack"].toDouble() / power * (falls ? 2 : eachDay);
            // Except on stages that are to fall, NPCs leave at least one point of health, so that
            // the killing blow is left to a player.
            stage.dealDamage(*member, std::min((long long)(double(stage.maxHealth()) * share),
                                               falls ? stage.health() : stage.health() - 1));
        }
        // Only one living stage is fought in the normal way each day. Stages that fall on the
        // first day don't end the loop, since each opens the next.
        if (!falls) break;
    }
}

long long remainingTries(const Account& account) {
    return maxTriesPerDay - account.todaysValue("guildDungeon").toLong();
}

Json chapterReply(Account& account, const Json& parameters) {
    GuildAccount guild = ownGuildOf(account);
    // Comes first, so that the chapter already shows today's hits by NPCs.
    simulateNpcFights(account, guild);
    const int wanted = std::max(1, parameters["type"].toInt());
    int highest = 1;
    std::vector<Json> stages;
    for (const Json& row : designTable("data_union_fuben_union_fuben").rows()) {
        const DungeonStage stage{guild, row};
        const bool open = stage.isOpen(), dead = stage.health() <= 0;
        // Looks at the stages of all chapters, not just the wanted one, so it must stand before
        // the `continue`.
        if (open) highest = std::max(highest, row["chapter"].toInt());
        if (row["chapter"].toInt() != wanted) continue;
        const bool taken = isAmong(account["guildChests"], row["id"]);
        // `rewardState` is 1 for an opened chest, 0 if the player has hurt the boss, even while it
        // still lives, and 2 otherwise.
        stages.push_back(Json::object({{"id", row["id"]},
                                       {"state", dead   ? GuildStageStatus::Passed
                                                 : open ? GuildStageStatus::Open
                                                        : GuildStageStatus::NotOpen},
                                       {"rewardState", taken                      ? 1
                                                       : stage.wasHurtBy(account) ? 0
                                                                                  : 2},
                                       {"leftHp", stage.health()}}));
    }
    // `type` is the highest chapter with an open stage, not the chapter that was asked for.
    return Json::object({{"err", ""},
                         {"type", std::min(highest, chapterCount)},
                         {"leftCount", remainingTries(account)},
                         {"copyLevel", guild.level(Dungeon)},
                         {"currentUnionMoney", guild["funds"]},
                         {"jopType", account["guildJob"]},
                         {"fbList", stages}});
}

Json stageReply(Account& account, const Json& parameters) {
    GuildAccount guild = ownGuildOf(account);
    const DungeonStage stage = requestedStage(guild, parameters["id"]);
    std::vector<Json> log = stage.log();
    std::ranges::reverse(log);  // the newest first
    return Json::object({{"err", ""},
                         {"leftHp", stage.health()},
                         {"totalHp", stage.maxHealth()},
                         {"isDead", int(stage.health() > 0)},  // In spite of the key's name, 0 means dead.
                         {"leftCount", remainingTries(account)},
                         {"ufbdlist", log}});
}

// Heroes can fight once a day. The player's own figure can fight in every try.
bool hasFought(const Account& account, const Json& hero) {
    return !isOwnFigure(hero) && account.todaysValue("guildHeroes").has(hero["_id"].toString());
}

Json listHeroes(Account& account) {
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

// The key "0" holds the result of a fight: 1 for full bags, 2 for a refusal and an empty text for
// a fight that took place.
Json fullBagsForFight(const Json& bags) {
    return Json::object({{"0", 1}, {"1", bags}});
}
Json fightStage(Account& account, const Json& parameters) {
    constexpr int refused = 2;
    GuildAccount guild = ownGuildOf(account);
    DungeonStage stage = requestedStage(guild, parameters["id"]);
    const std::string squad = parameters["fmt"].toString();
    // squadCells gives pairs of a hero's id and a cell; the id leads to the hero in the bag.
    const auto used = [&](const auto& hero) { return hasFought(account, account.findItem(BagKind::Hero, hero.first)); };
    // The reward doesn't depend on the damage. A player of level 40 gets 10000 + 40 * 300 = 22000
    // silver and two of each drop listed for the stage.
    std::vector<Json> gains = {itemRecord(Currency::Silver, 10000 + account["level"].toLong() * 300)};
    for (std::ptrdiff_t i = 0; i < stage.row["dropnum"].toInt(); ++i)
        gains.push_back(itemRecord(stage.row["dropTypes"][i], stage.row["dropIds"][i], 2));
    // All of this is checked before a battle seed is taken, so a refused fight uses up neither a
    // try nor a hero.
    if (remainingTries(account) <= 0 || !stage.isOpen() || stage.health() <= 0 ||
        std::ranges::any_of(squadCells(squad), used))
        return Json::object({{"0", refused}});
    // The boss enters with the health that earlier fights have left, so the members wear it down
    // together over many short battles.
    const BattleOutcome outcome =
        simulateBattle({.seed = takeBattleSeed(account),
                        .maxRounds = 5,
                        .ownFighters = squadFighters(account, squad),
                        .enemies = {0, bossFighter(stage.row["card"].toInt(), stage.health())},
                        .enemyScale = 1.4});
    const long long damage = totalDamage(outcome);
    stage.dealDamage(account, damage);
    // The player's own figure is marked as well, but hasFought ignores its mark.
    for (const auto& [hero, cell] : squadCells(squad))
        account.todaysValue("guildHeroes") = account.todaysValue("guildHeroes").with({{hero, 1}});
    // A try is used up whether or not the boss falls.
    account.todaysValue("guildDungeon") += 1;
    account.addRewards(gains);
    return Json::object({{"0", ""}, {"2", Json::array({Json::parse(outcome.record)})}, {"3", damage}, {"4", gains}});
}

// Also serves as the reply to an opened chest, with an empty packet.
Json fullBagsForChest(const Json& full) {
    return Json::object({{"err", ""}, {"packet", full}});
}
Json openChest(Account& account, const Json& parameters) {
    GuildAccount guild = ownGuildOf(account);
    const DungeonStage stage = requestedStage(guild, parameters["id"]);
    // The chest is recorded below under the stage's id, which makes a second request end here.
    if (!stage.hasChestFor(account)) throw RequestRefused{};
    account.addRewards(rewardCentreItemsFrom(stage.row, rewardColumns));
    account["guildChests"].append(parameters["id"]);
    return fullBagsForChest(Json::array({}));
}

Json damageReply(Account& account) {
    const GuildAccount guild = ownGuildOf(account);
    std::vector<Json> all;
    // The entries are keyed by account name and include NPCs, because their hits go through
    // dealDamage too. They are not sorted by damage here.
    for (const auto& [who, done] : guild.storedValueFor("damage", currentWeek()).entries()) {
        const Account& one = account.accounts().account(who.toString());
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
long long nextDragonMs(Account& account) {
    // Remains `never` if no guild has chosen a time. The times are in minutes: 1230 is split into
    // hour 20 and minute 30.
    long long first = never;
    for (const Json& id : account.accounts().shared()["guilds"])
        if (const int time = GuildAccount(account.accounts(), id.toInt())["bossAutoTime"].toInt(noAutoTime); time >= 0)
            first = std::min(first, nextWeekdayTimeMs(EveryDay, time / 60, time % 60));
    return first;
}

// Whether the boss appears by itself. The funds of a player's guild are not spent while the player is away.
bool canCallDragon(GuildAccount& guild) {
    // An NPC leader needs neither funds nor presence, which matches callDragon, where NPCs don't
    // pay. A player must have been seen within the last day.
    const Account& leader = guild.leader();
    return isNpc(leader) ||
           (guild["funds"].toLong() >= dragonPrice(guild) && nowSeconds() - lastSeen(leader) < secondsPerDay);
}

void callDragons(Account& account) {
    for (const Json& id : account.accounts().shared()["guilds"]) {
        GuildAccount guild(account.accounts(), id.toInt());
        // Picks the guilds whose chosen minute begins at this very second, so this has to run
        // right at the time that nextDragonMs gives. Guilds without a time have a negative value
        // and don't match.
        if (guild["bossAutoTime"].toLong(noAutoTime) * 60 != secondOfDay() || guild.memberAccounts().empty()) continue;
        BossFight boss(account, bossSettings(guild.id, memberNames(guild)));
        // These are the checks that callDragon leaves to its callers. A boss already called by
        // hand today is not called again.
        if (guild.level(DragonHall) > 0 && boss.lastStartDay() != currentDay() && canCallDragon(guild))
            callDragon(guild, boss, guild.actingLeader());
    }
}

// The next time at which the fight against a guild's boss is settled.
long long nextBossSettlementMs(Account& account) {
    // Ends that have passed are left out, as they would make the deadline due again at once.
    long long first = never;
    for (const Json& id : account.accounts().shared()["guilds"])
        if (const long long end = BossFight(account, bossSettings(id.toInt())).settlesAtMs(); end > nowMs())
            first = std::min(first, end);
    return first;
}

void settleBosses(Account& account) {
    for (const Json& id : account.accounts().shared()["guilds"]) {
        GuildAccount guild(account.accounts(), id.toInt());
        // The first object is only asked for the time and needs no members; the second gets them
        // for the settlement.
        if (BossFight(account, bossSettings(guild.id)).settlesAtMs() <= nowMs())
            BossFight(account, bossSettings(guild.id, memberNames(guild))).setRewardsAside();
    }
}

// Ends the week of the dungeon: rewards members for their damage, gives them chests that they have not opened, and
// restores all bosses.
void settleDungeonWeek(Account& account) {
    constexpr int reason = 17;
    const Json stages = designTable("data_union_fuben_union_fuben").rows();
    // Complete before any stage is made, because stages keep references to its elements, which
    // adding more guilds could move.
    std::vector<GuildAccount> guilds;
    for (const Json& id : account.accounts().shared()["guilds"]) guilds.emplace_back(account.accounts(), id.toInt());
    // NPCs get nothing from the settlement, although their damage is recorded.
    for (Account* one : realPlayers(account)) {
        long long damage = 0;
        std::vector<Json> items;
        const auto add = [&](const Json& row, const ItemStackColumns& columns) {
            for (const Json& item : rewardCentreItemsFrom(row, columns)) items.push_back(item);
        };
        for (GuildAccount& guild : guilds) {  // The account may have changed guilds.
            // Reads the damage under the present week, so the settlement must run before the
            // number of the week changes.
            damage += guild.storedValueFor("damage", currentWeek())[one->name]["damage"].toLong();
            for (const Json& row : stages)
                if (DungeonStage{guild, row}.hasChestFor(*one)) {
                    // The chest is marked as opened at once, as if the player had done it.
                    add(row, rewardColumns);
                    (*one)["guildChests"].append(row["id"]);
                }
        }
        // Takes the first row whose damage is reached, so the table must list the highest demands
        // first. With rows for 500 and 100 in this order, 300 damage gives the second. Players
        // without damage get no row, whatever the table demands.
        const Json band = designTable("data_union_fubenjiangli_union_fubenjiangli").firstWhere([=](const Json& row) {
            return damage > 0 && damage >= row["damage"].toLong();
        });
        add(band, {"type", "itemid", "num"});
        // Chests and the weekly reward go to the reward centre as one parcel, and players with
        // neither get none.
        if (!items.empty()) addToRewardCentre(*one, reason, items);
    }
    // Only after all players are done, since their chests depend on the health and the logs
    // cleared here. Stages at full health have no log, because dealDamage writes one only together
    // with a loss of health.
    for (GuildAccount& guild : guilds)
        for (const Json& row : stages)
            if (const DungeonStage stage{guild, row}; stage.health() < stage.maxHealth())
                stage.storedValue("life") = stage.storedValue("log") = Json();
}

}  // namespace

// Gives 0 for a player without a guild, otherwise the number of the GuildBossStatus.
int guildBossStateOf(Account& account) {
    const int number = account["guild"].toInt();
    if (number == 0) return 0;
    // The fight is checked without its members first, because this is called often.
    BossFight boss(account, bossSettings(number));
    // Only a running fight is worth the full update with all members, which also logs a death.
    if (boss.isRunning()) updatedBoss(account);
    return int(bossStatus(boss));
}

// `bossAutoTime` is set among the guild's buildings, together with the time of the feast, and read
// here.
const StoredNamesRegistration guildEventsStoredNames = {"guildChests",  "guildDungeon", "guildHeroes", "helped",
                                                        "bossAutoTime", "dragonFell",   "stage",       "damage"};
// The fight in the dungeon and the chest hand out items directly and so have a second function for
// full bags.
const HandlerRegistration guildEventsHandlers = {{"union.bossHistory", dragonHallReply},
                                                 {"union.bossCreate", callDragonByPlayer},
                                                 {"union.bossState", bossFightReply},
                                                 {"union.bossPve", attackBoss},
                                                 {"union.bossPay", buyHelp},
                                                 {"union.bossResult", bossResultReply},
                                                 {"union.bossTop", bossRankingReply},
                                                 {"union.enterUnionCopy", chapterReply},
                                                 {"union.querySingleCopy", stageReply},
                                                 {"union.chooseCard", listHeroes},
                                                 {"union.unionFBfight", {fightStage, fullBagsForFight}},
                                                 {"union.receiveRewards", {openChest, fullBagsForChest}},
                                                 {"union.showHurtList", damageReply}};
// Each entry pairs a function that gives the next due time in milliseconds with the one to run
// then. The dungeon's week ends on Sunday.
const DeadlineRegistration guildEventsDeadlines = {{nextDragonMs, callDragons},
                                                   {nextBossSettlementMs, settleBosses},
                                                   {[](Account&) { return endOfPeriodMs(Sunday); }, settleDungeonWeek}};

#include "data/FighterDefinition.h"
#include "data/Price.h"
#include "standin/BossFight.h"
#include "standin/DeadlineRegistration.h"
#include "standin/DesignTables.h"
#include "standin/Opponents.h"

// Every evening at nine all players fight the world boss for half an hour. The stored value `bossAwake` of an account
// starts a fight at once.
namespace {

constexpr long long startSecond = 21 * 3600;
constexpr int maxFightMinutes = 30, firstLevel = 34;

BossFight::Settings bossSettings(std::vector<std::string> crowd = {}) {
    return {.name = "world",
            .bossId = worldBossHeroId,
            .members = std::move(crowd),
            .maxMinutes = maxFightMinutes,
            .rewardTable = "data_boss_boss",
            .rankRewardReason = 4};
}

// The fight of the latest evening. The boss gains a level each evening.
BossFight latestFight(Account& account) {
    BossFight boss(account, bossSettings(accountsByPower(account)));
    const long long last = currentDay() - (secondOfDay() < startSecond), evenings = last - boss.lastStartDay();
    if (evenings > 0)
        boss.start(boss.wasEverStarted() ? boss.bossReply()["level"].toInt() + int(evenings) : firstLevel,
                   timeOfDayMs(last, startSecond) / 1000);
    return boss;
}

BossFight presentFight(Account& account) {
    BossFight boss = latestFight(account);
    if (account["bossAwake"].toBool() && !boss.isRunning()) boss.start(boss.bossReply()["level"].toInt() + 1);
    account["bossAwake"] = 0;
    return boss;
}

Json lastFightReply(Account& account) {
    const BossFight boss = presentFight(account);
    const long long until = startSecond - secondOfDay();
    const long long wait = boss.isRunning() ? 0 : until > 0 ? until : until + secondsPerDay;
    const int level = boss.bossReply()["level"].toInt() + int(wait > 0);  // the level of the next fight
    return Json::object({{"0", ""}, {"1", wait}, {"2", boss.lastFightReply().with({{"level", level}})}});
}

Json bossStateReply(Account& account) {
    BossFight boss = presentFight(account);
    return Json::object({{"0", ""}, {"1", boss.bossReply()}, {"2", boss.playerReply()}, {"3", boss.takeRecentHits()}});
}

Json attackBoss(Account& account) {
    const long long level = account["level"].toLong();
    const Json reply = presentFight(account).attack(
        Json::array({itemRecord(Currency::Silver, level * 30), itemRecord(Currency::Prestige, 5)}));
    // The attack may have been refused because of the wait after the last one.
    if (reply.has("2")) account.recordDeed("boss", 1);
    return reply.with({{"7", account["gold"]}});
}

Json buyHelp(Account& account, const Json& parameters) {
    BossFight boss = presentFight(account);
    const int use = parameters["use"].toInt();
    const bool helps = boss.buyHelp(use);
    // The last value is 0 for a successful boost, and 1 for a failed one. After a revival it is always 1.
    return Json::object({{"0", ""},
                         {"1", boss.playerReply()},
                         {"2", boss.isRunning() ? 1 : 2},
                         {"3", account["gold"]},
                         {"4", account["silver"]},
                         {"5", int(use == BossFight::Revival || !helps)}});
}

Json bossResultReply(Account& account) {
    BossFight boss = presentFight(account);
    return Json::object(
        {{"0", ""}, {"1", boss.endReply()}, {"2", boss.takeRewards()}, {"3", boss.isRunning() ? 1 : 2}});
}

Json bossRankingReply(Account& account) {
    return Json::object({{"0", ""}, {"1", presentFight(account).rankingReply(false)}});
}

long long nextSettlementMs(Account& account) {
    const long long end = BossFight(account, bossSettings()).settlesAtMs();
    return end > nowMs() ? end : never;
}

void setRewardsAside(Account& account) {
    BossFight(account, bossSettings(accountsByPower(account))).setRewardsAside();
}

}  // namespace

bool isWorldBossAwake(Account& account) {
    // The fight is checked without its members first, because this is called often.
    BossFight boss(account, bossSettings());
    return (boss.isRunning() || !boss.wasEverStarted()) && latestFight(account).isRunning();
}

const StoredNamesRegistration worldBossStoredNames = {"bossAwake"};
const HandlerRegistration worldBossHandlers = {
    {"bossbattle.history", lastFightReply}, {"bossbattle.state", bossStateReply},
    {"bossbattle.pve", attackBoss},         {"bossbattle.pay", buyHelp},
    {"bossbattle.result", bossResultReply}, {"bossbattle.top", bossRankingReply}};
const DeadlineRegistration worldBossDeadlines = {
    {[](Account&) { return nextWeekdayTimeMs(EveryDay, startSecond / 3600); }, latestFight},
    {nextSettlementMs, setRewardsAside}};

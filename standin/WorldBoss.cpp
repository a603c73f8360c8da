#include "standin/BossFight.h"
#include "standin/DeadlineRegistration.h"
#include "standin/Design.h"
#include "standin/Rivals.h"

// Every evening at nine all players fight the world boss for half an hour. The stored value `bossAwake` of an account
// starts a fight at once.
namespace {

constexpr long long opens = 21 * 3600;
constexpr int minutes = 30, firstLevel = 34;

BossFight::Settings form(std::vector<std::string> crowd = {}) {
    return {"world", 4901, std::move(crowd), minutes, "data_boss_boss", 4};
}

// The fight of the latest evening. The boss gains a level each evening.
BossFight lastOne(Account& account) {
    BossFight boss(account, form(allByPower(account)));
    const long long last = currentDay() - (secondOfDay() < opens), evenings = last - boss.lastStartDay();
    if (evenings > 0)
        boss.start(boss.wasEverStarted() ? boss.bossReply()["level"].toInt() + int(evenings) : firstLevel,
                   timeOfDayMs(last, opens) / 1000);
    return boss;
}

BossFight fight(Account& account) {
    BossFight boss = lastOne(account);
    if (account["bossAwake"].toBool() && !boss.isRunning()) boss.start(boss.bossReply()["level"].toInt() + 1);
    account["bossAwake"] = 0;
    return boss;
}

Json history(Account& account) {
    BossFight boss = fight(account);
    const long long until = opens - secondOfDay();
    const long long wait = boss.isRunning() ? 0 : until > 0 ? until : until + secondsPerDay;
    const int level = boss.bossReply()["level"].toInt() + int(wait > 0);  // the level of the next fight
    return Json::object({{"0", ""}, {"1", wait}, {"2", boss.lastFightReply().with({{"level", level}})}});
}

Json state(Account& account) {
    BossFight boss = fight(account);
    return Json::object({{"0", ""}, {"1", boss.bossReply()}, {"2", boss.playerReply()}, {"3", boss.recentHitsReply()}});
}

Json strike(Account& account) {
    const long long level = account["level"].toLong();
    const Json reply = fight(account).attackReply(Json::array({itemRecord(7, 2, level * 30), itemRecord(7, 5, 5)}));
    if (reply.has("2"))
        account.recordDeed("boss", 1);  // The attack may have been refused because of the wait after the last one.
    return reply.with({{"7", account["gold"]}});
}

Json pay(Account& account, const Json& asked) {
    BossFight boss = fight(account);
    const int use = asked["use"].toInt();
    const bool helps = boss.applyPurchase(use);
    return Json::object({{"0", ""},
                         {"1", boss.playerReply()},
                         {"2", boss.isRunning() ? 1 : 2},
                         {"3", account["gold"]},
                         {"4", account["silver"]},
                         {"5", int(use == 3 || !helps)}});
}

Json result(Account& account) {
    BossFight boss = fight(account);
    return Json::object(
        {{"0", ""}, {"1", boss.endReply()}, {"2", boss.takeRewards()}, {"3", boss.isRunning() ? 1 : 2}});
}

Json ranks(Account& account) {
    return Json::object({{"0", ""}, {"1", fight(account).rankingReply(false)}});
}

long long over(Account& account) {
    const long long end = BossFight(account, form()).settlesAtMs();
    return end > nowMs() ? end : never;
}

void payPrizes(Account& account) {
    BossFight(account, form(allByPower(account))).setRewardsAside();
}

}  // namespace

bool isWorldBossAwake(Account& account) {
    BossFight boss(account, form());  // The fight is checked without its members first, because this is called often.
    return (boss.isRunning() || !boss.wasEverStarted()) && lastOne(account).isRunning();
}

const StoredNamesRegistration worldBossKeeps = {"bossAwake"};
const HandlerRegistration worldBossAnswers = {{"bossbattle.history", history}, {"bossbattle.state", state},
                                              {"bossbattle.pve", strike},      {"bossbattle.pay", pay},
                                              {"bossbattle.result", result},   {"bossbattle.top", ranks}};
const DeadlineRegistration worldBossEndings = {
    {[](Account&) { return nextWeekdayTime(EveryDay, opens / 3600); }, lastOne}, {over, payPrizes}};

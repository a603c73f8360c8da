#include "standin/BossFight.h"
#include "standin/Design.h"
#include "standin/Endings.h"
#include "standin/Rivals.h"

// Every evening at nine the whole world fights a dragon for half an hour. `bossAwake` in an account wakes it for him at
// any time.
namespace {

constexpr long long opens = 21 * 3600;
constexpr int minutes = 30, firstLevel = 34;

BossFight::Form form(std::vector<std::string> crowd = {}) {
    return {"world", 4901, std::move(crowd), minutes, "data_boss_boss", 4};
}

// Each evening finds it one level higher.
BossFight lastOne(Account& account) {
    BossFight boss(account, form(everybody(account)));
    const long long last = today() - (secondOfDay() < opens), evenings = last - boss.wokeOn();
    if (evenings > 0)
        boss.wake(boss.known() ? boss.boss()["level"].toInt() + int(evenings) : firstLevel,
                  momentOf(last, opens) / 1000);
    return boss;
}

BossFight fight(Account& account) {
    BossFight boss = lastOne(account);
    if (account["bossAwake"].toBool() && !boss.awake()) boss.wake(boss.boss()["level"].toInt() + 1);
    account["bossAwake"] = 0;
    return boss;
}

Value history(Account& account) {
    BossFight boss = fight(account);
    const long long until = opens - secondOfDay();
    const long long wait = boss.awake() ? 0 : until > 0 ? until : until + aDay;
    const int level = boss.boss()["level"].toInt() + int(wait > 0);  // of the one that is waited for
    return Value::object({{"0", ""}, {"1", wait}, {"2", boss.lastTime().with({{"level", level}})}});
}

Value state(Account& account) {
    BossFight boss = fight(account);
    return Value::object({{"0", ""}, {"1", boss.boss()}, {"2", boss.standing()}, {"3", boss.blows()}});
}

Value strike(Account& account) {
    const long long level = account["level"].toLong();
    const Value reply = fight(account).strike(Value::array({prize(7, 2, level * 30), prize(7, 5, 5)}));
    if (reply.has("2")) account.did("boss", 1);  // he may still lie there from the blow before
    return reply.with({{"7", account["gold"]}});
}

Value pay(Account& account, const Value& asked) {
    BossFight boss = fight(account);
    const int use = asked["use"].toInt();
    const bool helps = boss.pay(use);
    return Value::object({{"0", ""},
                          {"1", boss.standing()},
                          {"2", boss.awake() ? 1 : 2},
                          {"3", account["gold"]},
                          {"4", account["silver"]},
                          {"5", int(use == 3 || !helps)}});
}

Value result(Account& account) {
    BossFight boss = fight(account);
    return Value::object({{"0", ""}, {"1", boss.end()}, {"2", boss.prizes()}, {"3", boss.awake() ? 1 : 2}});
}

Value ranks(Account& account) {
    return Value::object({{"0", ""}, {"1", fight(account).ranks(false)}});
}

long long over(Account& account) {
    const long long end = BossFight(account, form()).settled();
    return end > moment() ? end : never;
}

void payPrizes(Account& account) {
    BossFight(account, form(everybody(account))).settle();
}

}  // namespace

bool isWorldBossAwake(Account& account) {
    BossFight boss(account, form());  // without its crowd, since this is asked often
    return (boss.awake() || !boss.known()) && lastOne(account).awake();
}

const Keeps worldBossKeeps = {"bossAwake"};
const Answers worldBossAnswers = {{"bossbattle.history", history}, {"bossbattle.state", state},
                                  {"bossbattle.pve", strike},      {"bossbattle.pay", pay},
                                  {"bossbattle.result", result},   {"bossbattle.top", ranks}};
const Endings worldBossEndings = {{[](Account&) { return next(EveryDay, opens / 3600); }, lastOne}, {over, payPrizes}};

#include <algorithm>

#include "standin/Design.h"
#include "standin/Fight.h"
#include "standin/LineUp.h"
#include "standin/Opens.h"
#include "standin/Rivals.h"
#include "standin/Tokens.h"
#include "standin/Welfare.h"

// The tower: fifteen floors, each held by somebody stronger, against heroes whose wounds last until he begins anew.
namespace {

constexpr int floors = 15, paidBeginnings = 3, firstPrice = 50, riseOfPrice = 50;
constexpr int notHis = 0, notYet = 1600009;
// Whose usual power waits on each floor: whoever grows gets higher.
constexpr int levels[floors] = {31, 33, 35, 37, 39, 41, 43, 43, 45, 46, 46, 47, 48, 58, 75};

// What a hero has left of his life, as a share of it.
double healthOf(Account& account, const std::string& hero) {
    return account["towerLives"][hero].toDouble(1);
}

long long fullLife(const Value& hero) {
    return std::max(1ll, hero["base"][0].toLong());
}

// Who waits on the floors stays the same until he begins anew: people with a hero in every place, since the same power
// in fewer hands is harder to beat.
void begin(Account& account) {
    if (account["towerEnemies"].size() == floors) return;
    std::vector<std::string> all = everybody(account);
    std::erase_if(all, [&](const std::string& name) {
        return name == account.name || int(teamOf(account.all.of(name)).size()) < openPlaces(account);
    });
    std::ranges::reverse(all);  // the weakest first
    std::vector<Value> enemies;
    for (int floor = 0; floor < floors; ++floor) {
        Account& one = account.all.of(all[all.size() * std::size_t(floor) / floors]);
        const int level = levels[floor];
        std::vector<Value> cards;
        int number = 0;
        for (const Value& hero : teamOf(one))
            cards.push_back(Value::object({{"id", ++number},
                                           {"cardId", hero["resId"]},
                                           {"cls", hero["cls"]},
                                           {"fashionId", 0},
                                           {"star", hero["star"]},
                                           {"level", level},
                                           {"pos", hero["pos"]}}));
        enemies.push_back(
            Value::object({{"name", one["name"]}, {"combat", usualPower(level)}, {"showId", 1}, {"cards", cards}}));
    }
    account["towerEnemies"] = enemies;
    if (account["towerFloor"].isNull()) account["towerFloor"] = -1;
}

long long freeLeft(Account& account) {
    return std::max(0ll, allowed(account, "tower") - account.today("towerFree").toLong());
}
long long paidSoFar(Account& account) {
    return account.today("towerPaid").toLong();
}

std::vector<Value> prizesOf(Account& account, int floor) {
    const Value row = design("data_lunjian_lunjian").find(floor);
    std::vector<Value> prizes;
    for (int i = 0; i < int(row["itemid"].size()); ++i) {
        long long number = row["num"][i].toLong();
        if (row["itemid"][i].toInt() == 2)
            number += row["add"].toLong() * account["level"].toLong() + row["silver"].toLong();
        prizes.push_back(prize(row["type"][i], row["itemid"][i], number));
    }
    return prizes;
}

// To begin anew costs as much as the silver and the stones are worth that wait for him.
long long priceOfBeginning(Account& account) {
    constexpr int silver = 2, stones = 11;
    const int highest = std::max(account["towerBest"].toInt(), account["towerFloor"].toInt());
    double worth = 0;
    for (int floor = 1; floor <= highest; ++floor)
        for (const Value& one : prizesOf(account, floor))
            worth += one["n"].toDouble() * (one["id"].toInt() == silver   ? 0.001
                                            : one["id"].toInt() == stones ? 0.5
                                                                          : 0);
    return std::max((long long)(worth), firstPrice + riseOfPrice * paidSoFar(account));
}

Value state(Account& account) {
    begin(account);
    std::vector<Value> heroes;
    for (const Value& hero : account.list(BAG_TYPE::xiake)) {
        const long long full = fullLife(hero);
        heroes.push_back(Value::object({{"id", hero["_id"]},
                                        {"cardId", hero["resId"]},
                                        {"star", hero["star"]},
                                        {"cls", hero["cls"]},
                                        {"level", hero["level"]},
                                        {"life", (long long)(double(full) * healthOf(account, hero["_id"].toString()))},
                                        {"initLife", full}}));
    }
    return Value::object({{"err", ""},
                          {"enemies", account["towerEnemies"]},
                          {"cards", heroes},
                          {"curFloor", account["towerFloor"]},
                          {"resetTimes", freeLeft(account) + account["towerMore"].toLong()},
                          {"goldResetTimes", paidBeginnings - paidSoFar(account)},
                          {"resetGold", priceOfBeginning(account)},
                          {"awards", account["towerTaken"].size() ? account["towerTaken"] : Value::array({})},
                          {"gold", account["gold"]}});
}

Value fight(Account& account, const Value& asked) {
    begin(account);
    const int floor = asked["floor"].toInt(), won = std::max(0, account["towerFloor"].toInt());
    if (floor != won + 1 || floor > floors) throw Refused{notYet};
    if (won > 0 && !isAmong(account["towerTaken"], won)) throw Refused{notHis, "请先领取下方宝箱"};
    const std::string lineUp = asked["fmt"].toString();
    std::vector<Warrior> own = warriorsIn(account, lineUp);
    for (const auto& [id, place] : placesIn(lineUp)) {
        const double left = healthOf(account, id);
        if (left <= 0) throw Refused{notHis, "武将已阵亡"};
        own[std::size_t(place) - 1].health = left;
    }
    const Value enemy = account["towerEnemies"][floor - 1];
    std::vector<Warrior> enemies(6, 0);
    for (const Value& card : enemy["cards"])
        enemies[std::size_t(std::clamp(card["pos"].toInt(), 1, 6)) - 1] = {card["cardId"].toInt(), card["cls"].toInt()};
    const long long number = account["fights"].toLong();
    account["fights"] = number + 1;
    const Fought fight = fought(
        {.seed = unsigned(number * 7919 + floor), .own = own, .enemies = withPower(enemies, enemy["combat"].toLong())});
    std::vector<Value::Entry> lives = account["towerLives"].entries();
    for (const auto& [id, place] : placesIn(lineUp)) lives.push_back({id, fight.health[std::size_t(place) - 1]});
    if (fight.won || floor > 1) account["towerLives"] = Value::object({}).with(lives);  // or he could not begin anew
    if (fight.won) {
        account["towerFloor"] = floor;
        account["towerBest"] = std::max(floor, account["towerBest"].toInt());
        account.did("tower", 1);
    }
    return Value::object({{"0", ""},
                          {"1", Value::array({fight.won ? 1 : 2})},
                          {"2", Value::array({Value::parse(fight.record)})},
                          {"3", Value::array({})},
                          {"7", account["attack"]}});
}

Value fullForAward(const Value& bags) {
    return Value::object({{"err", ""}, {"packetOut", bags}});
}
Value award(Account& account, const Value& asked) {
    const int floor = asked["floor"].toInt();
    if (floor < 1 || floor != account["towerFloor"].toInt() || isAmong(account["towerTaken"], floor))
        throw Refused{notHis, "该宝箱已领取"};
    const std::vector<Value> prizes = prizesOf(account, floor);
    account.give(prizes);
    account["towerTaken"].add(floor);
    return Value::object({{"err", ""},
                          {"packetOut", Value::array({})},
                          {"itemAry", prizes},
                          {"gold", account["gold"]},
                          {"silver", account["silver"]}});
}

Value reset(Account& account) {
    begin(account);
    if (account["towerFloor"].toInt() < 0) throw Refused{notHis, "尚未登塔，无需重置"};
    if (freeLeft(account) > 0) {
        account.today("towerFree") = account.today("towerFree").toLong() + 1;
    } else if (account["towerMore"].toLong() > 0) {
        account["towerMore"] = account["towerMore"].toLong() - 1;
    } else {
        if (paidSoFar(account) >= paidBeginnings) throw Refused{notHis, "今日重置次数已用完"};
        account.spend("gold", priceOfBeginning(account));
        account.today("towerPaid") = paidSoFar(account) + 1;
    }
    if (const int floor = account["towerFloor"].toInt(); floor > 0 && !isAmong(account["towerTaken"], floor)) {
        constexpr int reason = 30;  // the chest that he leaves behind
        setAside(account, reason, asThings(prizesOf(account, floor)), {floor});
    }
    account["towerEnemies"] = account["towerTaken"] = account["towerLives"] = Value();
    account["towerFloor"] = -1;
    return state(account);
}

}  // namespace

void giveAscents(Account& account, long long number) {
    account["towerMore"] = account["towerMore"].toLong() + number;
}

const Keeps towerKeeps = {"towerFloor", "towerBest", "towerLives", "towerFree",
                          "towerMore",  "towerPaid", "towerTaken", "towerEnemies"};
const Answers towerAnswers = {{"swordfight.enterSword", state},
                              {"swordfight.fight", fight},
                              {"swordfight.award", {award, fullForAward}},
                              {"swordfight.reset", reset}};

#include <algorithm>
#include <set>

#include "data/Item.h"
#include "standin/Design.h"
#include "standin/Endings.h"
#include "standin/Rivals.h"
#include "standin/Social.h"
#include "standin/Welfare.h"

// The martial contest: from Monday to Saturday evening players fight for points, and spend the honour in its shop.
// Until the next Monday the week's best three are shown instead of opponents.
namespace {

constexpr int freeTries = 20, mostBought = 10, priceOfTry = 50, energyOfFight = 2;
constexpr int notHis = 0, noTries = 800004, tooFewHonour = 300001;
constexpr int lastHour = 22, ranked = 50, mayChallenge = 20;
constexpr long long powerOfPoint = 900;  // others have a point for so much power
constexpr const char* shopTable = "data_biwu_shop_biwu_shop";
enum FightKind { Offered = 1, Revenge, OfTheRanks };

bool isOver() {
    const long long day = (today() + 4) % 7, hour = secondOfDay() / 3600;
    return day == 0 || (day == 6 && hour >= lastHour);
}

int placeIn(const Value& names, const std::string& name) {  // from 1; 0: he is not there
    int place = 0;
    for (const Value& one : names)
        if (++place; one.toString() == name) return place;
    return 0;
}

// The player's part in it. Who has never been there begins with what his file says.
void begin(Account& account) {
    if (account["tournamentWeek"].toLong() != thisWeek()) {
        if (!account["tournamentWeek"].isNull()) account["tournamentScore"] = 0;
        account["tournamentWeek"] = thisWeek();
        account["tournamentTaken"] = Value::object({});
    }
    if (account["tournamentDay"].toLong() != today()) {
        account["tournamentDay"] = today();
        account["tournamentFights"] = 0;
        account["tournamentBought"] = 0;
    }
}

Ranking ranking(Account& account) {
    return {account, "tournamentRanks", thisWeek(), [](Account& one) {
                if (one["lives"].toBool()) return one["attack"].toLong() / powerOfPoint;
                return one["tournamentWeek"].toLong(thisWeek()) == thisWeek() ? one["tournamentScore"].toLong() : 0;
            }};
}

long long triesLeft(Account& account) {
    return freeTries + account["tournamentBought"].toLong() - account["tournamentFights"].toLong();
}

Value toldAs(Account& one, int quality) {
    return Value::object({{"acc", one.name},
                          {"roleId", one["id"]},
                          {"name", one["name"]},
                          {"level", one["level"]},
                          {"faction", one["guildName"].toString()},
                          {"quality", quality},
                          {"leadId", one["resId"]},
                          {"cls", one["cls"]},
                          {"fashionId", one["fashionId"].toInt()}});
}

// One who is weaker, one of his own kind, and a stronger one; the next ones each time.
void chooseOpponents(Account& account) {
    std::vector<std::string> all = everybody(account);
    const long long own = std::ranges::find(all, account.name) - all.begin();
    all.erase(all.begin() + own);
    const long long turn = account["tournamentTurn"].toLong(), last = (long long)all.size() - 1;
    account["tournamentTurn"] = turn + 1;
    std::set<long long, std::greater<>> chosen;  // the best has the first place
    for (long long place : {own + 5 + turn % 4, own + turn % 3, own - 3 - turn % 5}) {
        place = std::clamp(place, 0ll, last);
        while (!chosen.insert(place).second) place = place == last ? 0 : place + 1;
    }
    std::vector<Value> names;
    for (const long long place : chosen) names.push_back(all[std::size_t(place)]);
    account["tournamentOpponents"] = names;
}

std::vector<Value> opponents(Account& account) {
    if (account["tournamentOpponents"].size() == 0) chooseOpponents(account);
    std::vector<Value> all;
    for (const Value& name : account["tournamentOpponents"])
        all.push_back(toldAs(account.all.of(name.toString()), int(all.size()) + 1));
    return all;
}

Value info(Account& account) {
    begin(account);
    const Ranking ranks = ranking(account);
    std::vector<Value> best;
    if (isOver())
        for (const std::string& name : ranks.names())
            if (best.size() < 3) best.push_back(toldAs(account.all.of(name), int(best.size()) + 1));
    return Value::object({{"resisVal", account["resisVal"]},
                          {"challengeTimes", triesLeft(account)},
                          {"rank", ranks.placeOf(account.name)},
                          {"score", account["tournamentScore"].toLong()},
                          {"buy_num", mostBought - account["tournamentBought"].toLong()},
                          {"cost", priceOfTry},
                          {"top3", best},
                          {"opponents", opponents(account)},
                          {"nextFleshTime", moment()}});
}

void needsContest() {
    if (isOver()) throw Refused{notHis, "比武已结束"};
}

Value refresh(Account& account) {
    needsContest();
    chooseOpponents(account);
    return Value::object({{"opponents", opponents(account)}});
}

Value buyTries(Account& account, const Value& asked) {
    needsContest();
    begin(account);
    const long long number = asked["num"].toLong(), bought = account["tournamentBought"].toLong();
    if (number < 1 || bought + number > mostBought) throw Refused{notHis, "今日可购买次数不足"};
    account.spend("gold", number * priceOfTry);
    account["tournamentBought"] = bought + number;
    return Value::object({{"times", triesLeft(account)}, {"gold", account["gold"]}});
}

// Those who have beaten him lately: one more each day, until he has had his revenge.
void waitForRevenge(Account& account) {
    if (account["tournamentBeatenDay"].toLong() == today()) return;
    account["tournamentBeatenDay"] = today();
    const std::vector<std::string> all = withoutPlayers(everybody(account), account);
    const std::size_t own = std::size_t(std::ranges::find(all, account.name) - all.begin());
    for (const std::size_t place : {own + 2, own - std::min(own, std::size_t(2)), own + 4})
        if (place < all.size() && place != own && !placeIn(account["tournamentEnemies"], all[place]))
            account["tournamentEnemies"].add(all[place]);
}

Value enemies(Account& account) {
    begin(account);
    waitForRevenge(account);
    std::vector<Value> all;
    for (const Value& name : account["tournamentEnemies"]) {
        Account& one = account.all.of(name.toString());
        all.push_back(Value::object({{"role_id", one["id"]},
                                     {"name", one["name"]},
                                     {"level", one["level"]},
                                     {"attack", one["attack"]},
                                     {"cards", teamOf(one)}}));
    }
    return Value::object({{"list", all}, {"challengeTimes", triesLeft(account)}});
}

Value ranks(Account& account) {
    begin(account);
    const Ranking ranks = ranking(account);
    std::vector<Value> all;
    for (const std::string& name : ranks.names()) {
        if (int(all.size()) == ranked) break;
        Account& one = account.all.of(name);
        all.push_back(
            toldOf(one).with({{"role_id", one["id"]}, {"rank", all.size() + 1}, {"score", ranks.pointsOf(name)}}));
    }
    const Value self = Value::object(
        {{"rank", ranks.placeOf(account.name)}, {"roleId", account["id"]}, {"challengeTimes", triesLeft(account)}});
    return Value::object({{"list", all}, {"self", self}});
}

bool isThere(Account& account, const Account& one, int kind) {
    if (kind == Offered) return placeIn(account["tournamentOpponents"], one.name);
    if (kind == Revenge) return placeIn(account["tournamentEnemies"], one.name);
    const Ranking ranks = ranking(account);
    const int own = ranks.placeOf(account.name), place = ranks.placeOf(one.name);
    return kind == OfTheRanks && own < mayChallenge && place > 0 && place < own;
}

std::vector<Value> cardsOfFight() {
    return giftCalled("cardsOfTournament");
}

Value check(Account& account, const Value& asked) {
    needsContest();
    return verdict(account, isThere(account, rivalOf(account, asked["roleId"]), asked["type"].toInt()), cardsOfFight());
}

Value fight(Account& account, const Value& asked) {
    needsContest();
    begin(account);
    const int kind = asked["type"].toInt();
    Account& one = rivalOf(account, asked["roleId"]);
    if (one.name == account.name || !isThere(account, one, kind)) throw Refused{notHis, "对手已不在此处"};
    if (triesLeft(account) <= 0) throw Refused{noTries};
    account.spend("resisVal", energyOfFight);
    account["tournamentFights"] = account["tournamentFights"].toLong() + 1;

    const Fought fight = foughtBy(account, one);
    const int grade = kind == Offered ? placeIn(account["tournamentOpponents"], one.name) : 2;
    const long long points = fight.won ? 10 * grade : 2;
    account["tournamentScore"] = account["tournamentScore"].toLong() + points;
    std::vector<Value> cards, gains = {prize(7, 13, fight.won ? 20 * grade : 5), learnt(account, energyOfFight)};
    if (fight.won) {
        cards = deal(account, cardsOfFight(), account["tournamentFights"].toLong());
        std::vector<Value> left;
        for (const Value& name : account["tournamentEnemies"])
            if (name.toString() != one.name) left.push_back(name);
        if (kind == Revenge) account["tournamentEnemies"] = left;
    }
    account.give(gains);
    if (kind == Offered) chooseOpponents(account);
    return toldOf(fight, account, one, cards, gains).with({{"10", std::to_string(points)}});
}

long long wareLeft(Account& account, const Value& ware) {
    return ware["num1"].toLong() - account["tournamentTaken"][ware["id"].toString()].toLong();
}

Value wares(Account& account) {
    begin(account);
    std::vector<Value> all;
    for (const Value& ware : design(shopTable).rows())
        all.push_back(Value::object({{"itemId", ware["id"]},
                                     {"number", wareLeft(account, ware)},
                                     {"had", account.count(ITEM_TYPE(ware["type"].toInt()), ware["item"].toInt())}}));
    return Value::object({{"list", all}, {"honor", account["honor"].toLong()}});
}

Value exchange(Account& account, const Value& asked) {
    begin(account);
    const Value ware = design(shopTable).find(asked["itemId"]);
    const long long number = asked["num"].toLong();
    if (ware.isNull() || number < 1 || number > wareLeft(account, ware)) throw Refused{notHis, "兑换次数不足"};
    if (account["level"].toInt() < ware["level"].toInt()) throw Refused{notHis, "等级不足"};
    const Value things = prize(ware["type"].toInt(), ware["item"].toInt(), number * ware["num"].toLong(1));
    const std::string id = ware["id"].toString();
    if (account["honor"].toLong() < number * ware["price"].toLong()) throw Refused{tooFewHonour, "荣誉不足"};
    account.spend("honor", number * ware["price"].toLong());
    account.give(things);
    account["tournamentTaken"] =
        account["tournamentTaken"].with({{id, account["tournamentTaken"][id].toLong() + number}});
    return Value::object({{"packetOut", Value::array({})}, {"honor", account["honor"].toLong()}});
}
Value fullForWares(const Value& bags) {
    return Value::object({{"packetOut", bags}});
}

// Nobody loses his place any more, and everybody is paid for it.
void payRanks(Account& account) {
    constexpr int reason = 8;
    Ranking ranks = ranking(account);
    ranks.close();
    for (Account* one : players(account)) {
        const int place = ranks.placeOf(one->name);
        if (place == 0 || (*one)["tournamentWeek"].isNull()) continue;  // he has never been there
        const Value band = bandOf(design("data_biwu_jiangli_biwu_jiangli").rows(), place);
        std::vector<Value> things = thingsIn(band, rewardColumns);
        const long long silver = band["fix"].toLong() + band["ratio"].toLong() * (*one)["level"].toLong();
        things.insert(things.begin(), Value::object({{"id", 2}, {"type", ITEM_TYPE::daoju}, {"num", silver}}));
        setAside(*one, reason, things, {place});
    }
}

}  // namespace

const Keeps tournamentKeeps = {"tournamentScore",  "tournamentWeek",      "tournamentDay",      "tournamentFights",
                               "tournamentBought", "tournamentOpponents", "tournamentEnemies",  "tournamentTurn",
                               "tournamentTaken",  "tournamentRanks",     "tournamentBeatenDay"};
const Answers tournamentAnswers = {{"tournament.getInfo", info},
                                   {"tournament.refresh", refresh},
                                   {"tournament.buy", buyTries},
                                   {"tournament.enemyList", enemies},
                                   {"tournament.rankList", ranks},
                                   {"tournament.check", check},
                                   {"tournament.challenge", fight},
                                   {"tournament.exchangeList", wares},
                                   {"tournament.exchange", {exchange, fullForWares}}};
const Endings tournamentEndings = {{[](Account&) { return next(Saturday, lastHour); }, payRanks}};

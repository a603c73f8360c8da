#include <algorithm>

#include "standin/Calendar.h"
#include "standin/Chance.h"
#include "standin/Design.h"
#include "standin/Endings.h"
#include "standin/Luck.h"
#include "standin/Opens.h"
#include "standin/Recruit.h"
#include "standin/Rivals.h"
#include "standin/Welfare.h"

// Draws that lead up a ranking: great heroes, and the lucky pool. When their time is over, the first places are paid.
namespace {

using enum nbActivityShowType;

constexpr long long fortnight = 14;  // days
constexpr int unranked = 1000;

struct Board {
    nbActivityShowType activity;
    Name season, score, luck, points, chests;  // what an account keeps for it
    int steps, each;                           // the others have so many points, up to so many times
    int reason;                                // of data_lingjiang_lingjiang
    std::vector<Value> (*prizes)(Account& account, int place, long long season);
};

long long scoreOf(Account& one, const Board& board, long long season) {
    if (one["lives"].toBool())
        return (long long)(std::hash<std::string>()(one.name + std::to_string(season)) % std::size_t(board.steps)) *
               board.each;
    return one[board.season].toLong() == season ? one[board.score].toLong() : 0;
}

// By account, the first one first; nobody without points is among them.
std::vector<std::string> ranking(Account& account, const Board& board, long long season) {
    return rankedBy(account, [&](Account& one) { return scoreOf(one, board, season); });
}

int placeOf(const std::vector<std::string>& ranked, const Account& account) {
    const auto own = std::ranges::find(ranked, account.name);
    return own == ranked.end() ? unranked : int(own - ranked.begin()) + 1;
}

// Luck and points are those of this time.
void begin(Account& account, const Board& board) {
    const long long now = seasonOf(board.activity).first, last = account[board.season].toLong();
    if (last == now) return;
    account[board.season] = now;
    for (const Name what : {board.score, board.luck, board.points}) account[what] = 0;
    account[board.chests] = Value::array({0, 0, 0, 0, 0});
}

// Its time is over.
void pay(Account& account, const Board& board) {
    const long long season = seasonOf(board.activity).first;
    const std::vector<std::string> ranked = ranking(account, board, season);
    for (Account* one : players(account)) {
        if (scoreOf(*one, board, season) == 0) continue;
        const int place = placeOf(ranked, *one);
        const std::vector<Value> things = board.prizes(*one, place, season);
        if (!things.empty()) setAside(*one, board.reason, things, {place});
    }
}

Ending endingOf(const Board& board) {
    return {[&](Account&) { return endOf(board.activity); }, [&](Account& account) { pay(account, board); }};
}

constexpr int heroCosts = 500, heroVip = 0, luckOfDraw = 4, fullLuck = 100, pointsOfDraw = 10;

// Three of the best, others each time.
std::vector<int> greatHeroes(long long season) {
    std::vector<int> all;
    for (const Value& row : design("data_jiuguan_jiuguan").rows())
        if (design("data_card_card").find(row["cardid"])["star"][0].toInt() >= 5) all.push_back(row["cardid"].toInt());
    const std::size_t first = std::size_t(season / fortnight);
    return {all[first % 5], all[5 + first * 2 % (all.size() - 5)], all[5 + (first * 2 + 1) % (all.size() - 5)]};
}

// The chests that he has reached and not opened, by their numbers.
std::map<int, Value> chestsFor(Account& account) {
    std::map<int, Value> all;
    int number = 0;
    for (const Value& chest : stepsOf(LimitHero)) {
        if (account["limitScore"].toInt() >= chest["goal"].toInt() && account["limitChests"][number].toInt() == 0)
            all[number] = chest;
        ++number;
    }
    return all;
}

// The chests that wait for him are among them.
std::vector<Value> heroesFor(Account& account, int place, long long season) {
    const std::vector<int> heroes = greatHeroes(season);
    std::vector<int> won;
    if (place == 1) won = {heroes[0], heroes[1]};
    if (place == 2 || place == 3) won = {heroes[1], heroes[2]};
    if (place > 3 && place <= 20) won = {heroes[2]};
    if (place > 20 && place <= 50) won = {anyHero(account, 5)};
    std::vector<Value> things;
    for (const int hero : won) things.push_back(Value::object({{"id", hero}, {"type", ITEM_TYPE::xiake}, {"num", 1}}));
    for (const auto& [number, chest] : chestsFor(account))
        for (const Value& one : thingsIn(chest, rewardColumns)) things.push_back(one);
    return things;
}

const Board heroBoard{LimitHero, "limitSeason", "limitScore", "limitLuck", "limitPoints", "limitChests",
                      30,        pointsOfDraw,  22,           heroesFor};

Value heroState(Account& account) {
    begin(account, heroBoard);
    const long long season = seasonOf(LimitHero).first;
    const int luck = account["limitLuck"].toInt();
    const std::vector<std::string> ranked = ranking(account, heroBoard, season);
    std::vector<Value> first;
    for (std::size_t i = 0; i < std::min<std::size_t>(ranked.size(), 20); ++i) {
        Account& one = account.all.of(ranked[i]);
        first.push_back(
            Value::object({{"runkid", int(i)}, {"username", one["name"]}, {"score", scoreOf(one, heroBoard, season)}}));
    }
    return Value::object({{"act_rest_time", leftOf(LimitHero) / 1000},
                          {"actEndTime_inMS", seasonOf(LimitHero).to},
                          {"free_rest_time", std::max(0ll, account["limitFreeAt"].toLong() - seconds())},
                          {"gold_cost", heroCosts},
                          {"luck_num", luck},
                          {"max_luck_num", fullLuck},
                          {"rest_luck_num", (fullLuck - luck + luckOfDraw - 1) / luckOfDraw},
                          {"player_score", account["limitScore"]},
                          {"player_rank", placeOf(ranked, account)},
                          {"rlblist", first},
                          {"packgeState", account["limitChests"]}});
}

Value limitHero(Account& account) {
    const std::vector<int> heroes = greatHeroes(seasonOf(LimitHero).first);
    std::vector<Value> needed, things;
    for (const Value& chest : stepsOf(LimitHero)) {
        needed.push_back(chest["goal"]);
        things.push_back(prizesIn(chest, rewardColumns));
    }
    const Value settings = Value::object({{"card1", heroes[0]},
                                          {"card2", heroes[1]},
                                          {"card3", heroes[2]},
                                          {"reward1", Value::array({heroes[0], heroes[1]})},
                                          {"reward2", Value::array({heroes[1], heroes[2]})},
                                          {"reward3", Value::array({heroes[2]})},
                                          {"reward4", Value::array({1})},
                                          {"scoreLimit", needed},
                                          {"probItems", things},
                                          {"vip", heroVip}});
    return heroState(account).with({{"act_start_time", dateOf(seasonOf(LimitHero).from)},
                                    {"act_end_time", dateOf(seasonOf(LimitHero).to)},
                                    {"lcb", settings}});
}

// The draw that fills the luck brings the first of them, and it begins anew.
Value drawHero(Account& account, const Value& asked) {
    needs(LimitHero);
    begin(account, heroBoard);
    if (asked["isFree"].toInt() == 1) {
        if (account["limitFreeAt"].toLong() > seconds()) throw Refused{};
        account["limitFreeAt"] = beginOf(today() + 1) / 1000;
    } else {
        if (account["vip"].toInt() < heroVip) throw Refused{};
        account.spend("gold", heroCosts);
    }
    struct Odds {
        int quality, weight;
    };
    constexpr Odds odds[] = {{3, 75}, {4, 22}, {5, 3}};
    const int luck = account["limitLuck"].toInt() + luckOfDraw;
    const int card = luck >= fullLuck ? greatHeroes(seasonOf(LimitHero).first)[0]
                                      : anyHero(account, drawnFrom(account, odds).quality);
    account["limitLuck"] = luck >= fullLuck ? 0 : luck;
    account["limitScore"] = account["limitScore"].toInt() + pointsOfDraw;
    return heroState(account).with(
        {{"luck_num", std::min(luck, fullLuck)}, {"get_score", pointsOfDraw}, {"probItem", join(account, card)}});
}

Value openChest(Account& account, const Value& asked) {
    begin(account, heroBoard);
    const int number = asked["index"].toInt(-1);
    const std::map<int, Value> waiting = chestsFor(account);
    if (!waiting.contains(number)) throw Refused{};
    const Value taken = account["limitChests"];
    std::vector<Value> all(taken.begin(), taken.end());
    all[std::size_t(number)] = 1;
    account["limitChests"] = all;
    account.give(prizesIn(waiting.at(number), rewardColumns));
    return Value::object({{"0", ""}});
}

// A common pool and a great one, worth what a draw costs: ten prizes each in the order of their ring, the last two by
// what this time is about.
enum About { Heroes = 1, Pets };
struct Pool {
    int costs;
    const char *usual, *ofHeroes, *ofPets;
};
constexpr Pool pools[] = {{20, "luck", "luckOfHeroes", "luckOfPets"},
                          {150, "greatLuck", "greatLuckOfHeroes", "greatLuckOfPets"}};

std::vector<Value> prizesFor(Account&, int place, long long) {
    return thingsIn(design("data_lucky_jiangli_lucky_jiangli").find(place), rewardColumns);
}

const Board poolBoard{luckyPool,    "poolSeason", "poolScore",    "poolLuck", "poolPoints",
                      "poolChests", 40,           pools[0].costs, 23,         prizesFor};

// Every other time it is about heroes and takes points, which come with those whom one recruits; else pets, and gold.
About about() {
    return seasonOf(luckyPool).first / fortnight % 2 == 1 ? Heroes : Pets;
}

std::vector<Value> prizesOf(const Pool& pool) {
    std::vector<Value> all = lotsOf(pool.usual);
    for (const Value& one : lotsOf(about() == Heroes ? pool.ofHeroes : pool.ofPets)) all.push_back(one);
    return all;
}

Value listed(const Value& lot) {
    return Value::object({{"id", lot["item"]}, {"type", lot["type"]}, {"num", lot["num"]}});
}

Value poolState(Account& account) {
    constexpr int forPoints = 1, forGold = 2;
    begin(account, poolBoard);
    std::vector<Value> prizes, costs;
    for (const Pool& pool : pools) {
        costs.push_back(pool.costs);
        for (const Value& one : prizesOf(pool)) prizes.push_back(listed(one));
    }
    const Season season = seasonOf(luckyPool);
    return Value::object({{"0", ""},
                          {"rtnObj", Value::object({{"activityType", int(about())},
                                                    {"startTime", dateOf(season.from)},
                                                    {"endTime", dateOf(season.to)},
                                                    {"endTimeMS", season.to},
                                                    {"bonus", prizes},
                                                    {"point", account["poolPoints"]},
                                                    {"cost", costs},
                                                    {"costType", about() == Heroes ? forPoints : forGold}})}});
}

Value drawFromPool(Account& account, const Value& asked) {
    needs(luckyPool);
    begin(account, poolBoard);
    const int which = asked["actType"].toInt() - 1;
    if (which < 0 || which >= int(std::size(pools))) throw Refused{};
    const Pool& pool = pools[which];
    if (about() == Heroes) {
        account.spend("poolPoints", pool.costs);
    } else {
        account.spend("gold", pool.costs);
        account["poolScore"] = account["poolScore"].toLong() + pool.costs;
    }
    const std::vector<Value> lots = prizesOf(pool);
    const Value& one = drawnFrom(account, lots);
    account.give(prizeIn(one));
    return Value::object({{"0", ""},
                          {"rtnObj", Value::object({{"index", (long long)(&one - lots.data()) + 1},
                                                    {"getItem", Value::array({listed(one)})},
                                                    {"point", account["poolPoints"]}})}});
}

Value poolRanks(Account& account) {
    begin(account, poolBoard);
    const long long season = seasonOf(luckyPool).first;
    const std::vector<std::string> ranked = ranking(account, poolBoard, season);
    std::vector<Value> first;
    for (std::size_t i = 0; i < std::min<std::size_t>(ranked.size(), 50); ++i) {
        Account& one = account.all.of(ranked[i]);
        first.push_back(Value::object({{"name", one["name"]}, {"point", scoreOf(one, poolBoard, season)}}));
    }
    return Value::object(
        {{"0", ""},
         {"rtnObj",
          Value::object({{"ranks", first}, {"rank", placeOf(ranked, account)}, {"point", account["poolScore"]}})}});
}

}  // namespace

int earnLuck(Account& account, int points) {
    if (!runs(luckyPool) || about() != Heroes) return 0;
    begin(account, poolBoard);
    for (const Name what : {poolBoard.points, poolBoard.score}) account[what] = account[what].toLong() + points;
    return points;
}

const Keeps luckRanksKeeps = {"limitSeason", "limitScore", "limitLuck", "limitPoints", "limitChests", "limitFreeAt",
                              "poolSeason",  "poolScore",  "poolLuck",  "poolPoints",  "poolChests"};
const Answers luckRanksAnswers = {{"activity.limitCard", limitHero},      {"activity.LimitDraw", drawHero},
                                  {"activity.LimitChests", openChest},    {"activity.luckInfo", poolState},
                                  {"activity.luckGetItem", drawFromPool}, {"activity.luckRank", poolRanks}};
const Endings luckRanksEndings = {endingOf(heroBoard), endingOf(poolBoard)};
const Waiting freeHero{LimitHero, [](Account& account) {
                           if (!isOpen(account, OPENCHECK_TYPE::LimitHero)) return false;
                           begin(account, heroBoard);
                           return account["limitFreeAt"].toLong() <= seconds() || !chestsFor(account).empty();
                       }};

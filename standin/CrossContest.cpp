#include <algorithm>
#include <array>
#include <cstdio>
#include <ctime>

#include "standin/DeadlineRegistration.h"
#include "standin/Design.h"
#include "standin/LineUp.h"
#include "standin/Rivals.h"
#include "standin/Social.h"
#include "standin/Welfare.h"

// The contest of several servers. Its phases follow the schedule in the tables: until Friday evening players fight for
// points, then they sign up, and on Sunday the best sixteen play a knockout. The stored value `crossPhase` puts an
// account into another phase.
namespace {

enum Phase {
    Closed,
    Selection,
    SignUp,
    Draw,
    FirstBets,
    Results = 12
};  // Each round of the knockout has one phase for bets and one for battles.
enum Way { FromList = 1, Revenge };
enum Constant {
    FreeTries = 1,
    PriceOfTry,
    PriceStep,
    MostBought,
    FirstPoints,
    ListLength,
    CoolDown,
    Toast = 11,
    BigToast = 13
};
constexpr const char *schedule = "data_kuafuzhanconfig_kuafuzhanconfig",
                     *constants = "data_kuafu_configelse_kuafu_configelse";

struct Server {
    int id;
    const char* name;
};
constexpr Server servers[] = {{7, "青竹听雨"}, {6, "落雁平沙"}, {5, "长河落日"}, {4, "孤城万仞"},
                              {3, "烟雨江南"}, {2, "塞外孤烟"}, {1, "华山论剑"}};

constexpr int entering = 16, rounds = 4, leastLevel = 40, mostHeroes = 6;
constexpr int refused = 0, noTries = 800004;
constexpr int fame = 17;  // an item
constexpr long long powerOfPoint = 3000, pointsForVictory = 15, pointsForDefeat = -5, fameForVictory = 60,
                    fameForDefeat = 20;

Json constant(int which) {
    return designTable(constants).find(which);
}

struct Now {
    // `second` counts from the beginning of Monday.
    long long week, second;
};
Now now() {
    return {currentWeek(), (currentDay() + 3) % 7 * secondsPerDay + secondOfDay()};
}

long long secondsOf(const std::string& time) {
    int hours = 0, minutes = 0, seconds = 0;
    std::sscanf(time.c_str(), "%d:%d:%d", &hours, &minutes, &seconds);
    return hours * 3600 + minutes * 60 + seconds;
}

// The last phase of the schedule that has begun. A start is written as "5_22:00:00", which is on Friday, or as
// "23:00:00", which is on the same day as the one before.
int phase(Account& account) {
    if (const int told = account["crossPhase"].toInt(-1); told >= 0) return told;
    int last = Closed;
    long long day = 0;
    for (const Json& row : designTable(schedule).rows()) {
        std::string start = row["starttime"].toString();
        if (start.find('_') == 1) {
            day = (start[0] - '1') * secondsPerDay;
            start = start.substr(2);
        }
        if (day + secondsOf(start) <= now().second) last = row["id"].toInt();
    }
    return last;
}

// Whether points are being counted: between the first and the last time of "21:30:00_21:40:00_22:00:00".
bool countsPoints() {
    const std::string times = designTable(schedule).find(int(Selection))["checktime"].toString();
    const long long time = now().second % secondsPerDay;
    return time > secondsOf(times) && time < secondsOf(times.substr(times.rfind('_') + 1));
}

// The number of the contest. Three contests took place before the first one of these servers.
long long edition(Account& account) {
    constexpr long long before = 3;
    const long long began = account.accounts.shared()["rivalsBegan"].toLong(currentDay());
    return before + 1 + now().week - (began + 3) / 7;
}

// NPCs named "rival…" are spread over all servers. A player belongs to the server that was logged into.
const Server& serverOf(Account& one) {
    if (one.name.starts_with("rival"))
        return servers[std::size_t(std::atoi(one.name.c_str() + 5)) % std::size(servers)];
    const auto own = std::ranges::find(servers, one["crossServer"].toInt(), &Server::id);
    return own == std::end(servers) ? servers[0] : *own;
}

// Resets what counts for a week or a day.
void begin(Account& account) {
    if (account["crossWeek"].toLong() != now().week) {
        account["crossWeek"] = now().week;
        account["crossPoints"] = constant(FirstPoints)["value"];
        account["crossSigned"] = 0;
        account["crossFought"] = 0;
        account["crossAttacks"] = Json::array({});
    }
    if (account["crossDay"].toLong() != currentDay()) {
        account["crossDay"] = currentDay();
        account["crossFights"] = 0;
        account["crossBought"] = 0;
    }
}

SeasonRanking ranking(Account& account) {
    return {account, "crossRanks", now().week, [](Account& one) {
                if (one["lives"].toBool()) return 40 + one["attack"].toLong() / powerOfPoint;
                return one["crossWeek"].toLong() == now().week ? one["crossPoints"].toLong() : 0;
            }};
}

// An account without points comes after all others.
int rankOf(const SeasonRanking& all, const std::string& name) {
    const int place = all.positionOf(name);
    return place ? place : int(all.accountNames().size()) + 1;
}

Account& target(Account& account, const Json& asked) {
    const std::vector<std::string> all = allByPower(account);
    const std::string name = accountWithoutServer(asked["targetAcc"]);
    const bool known = std::ranges::find(all, name) != all.end();
    if (!known || serverOf(account.accounts.account(name)).id != asked["targetIdx"].toInt())
        throw RequestRefused{refused, "找不到该侠客"};
    return account.accounts.account(name);
}

Json open(Account& account, const Json& asked) {
    if (const Json server = asked["idx"]; account["crossServer"].toInt() != server.toInt())
        account["crossServer"] = server;
    std::vector<Json> names;
    for (const Server& server : servers) names.push_back(server.name);
    return Json::object({{"stateId", phase(account)}, {"phase", edition(account)}, {"serverNames", names}});
}

bool has(const Json& names, const std::string& name) {
    return std::ranges::any_of(names, [&](const Json& one) { return one.toString() == name; });
}

// Checks the chosen heroes and returns them with their cells. `squadCells` explains the format.
std::vector<Json> squadOf(Account& account, const Json& told) {
    std::vector<Json> squad;
    bool lead = false;
    for (const auto& [id, cell] : squadCells(told.toString())) {
        const Json hero = account.findItem(BagKind::Hero, id);
        if (hero["level"].toInt() < leastLevel) throw RequestRefused{refused, "武将未满四十级"};
        lead |= isOwnFigure(hero);
        squad.push_back(Json::object({{"onlyId", hero["_id"]}, {"pos", cell}}));
    }
    if (!lead || int(squad.size()) > mostHeroes) throw RequestRefused{refused, "主角必须上阵"};
    return squad;
}

std::vector<BattleFighter> warriors(Account& account, const std::vector<Json>& squad) {
    std::vector<BattleFighter> all(mostHeroes, 0);
    for (const Json& one : squad) {
        const Json hero = account.findItem(BagKind::Hero, one["onlyId"]);
        const int cell = std::clamp(one["pos"].toInt(), 1, mostHeroes);
        all[std::size_t(cell) - 1] = battleFighterOf(account, hero);
    }
    return all;
}

// The heroes that were chosen for defence and knockout, without those that the player no longer has. If it is empty,
// the usual line-up fights.
std::vector<Json> chosenBy(Account& account) {
    std::vector<Json> there;
    for (const Json& hero : account.itemsIn(BagKind::Hero))  // in this order, so that the own figure comes first
        for (const Json& one : account["crossTeam"])
            if (hero["_id"].toString() == one["onlyId"].toString() && hero["supportPos"].toInt() == 0)
                there.push_back(one);
    return there;
}

std::vector<BattleFighter> defenders(Account& account) {
    const std::vector<Json> squad = chosenBy(account);
    return squad.empty() ? lineUpFighters(account) : warriors(account, squad);
}

// A battle in which both sides fight with their chosen defence.
BattleOutcome meeting(unsigned seed, Account& one, Account& other) {
    return simulateBattle({.seed = seed, .ownFighters = defenders(one), .enemies = defenders(other)});
}

Json listed(Account& account, const std::vector<Json::Entry>& more = {}) {
    const Server& server = serverOf(account);
    std::vector<Json> team;
    for (const Json& one : chosenBy(account)) {
        const Json hero = account.findItem(BagKind::Hero, one["onlyId"]);
        team.push_back(Json::object({{"resId", hero["resId"]},
                                     {"cls", hero["cls"]},
                                     {"level", hero["level"]},
                                     {"star", hero["star"]},
                                     {"pos", one["pos"]}}));
    }
    return Json::object({{"account", account.name},
                         {"serverId", server.id},
                         {"serverName", server.name},
                         {"roleName", account["name"]},
                         {"level", account["level"]},
                         {"battlePower", team.empty() ? account["attack"].toLong() : totalPower(defenders(account))},
                         {"faction", account["guildName"].toString()},
                         {"resTeam", team.empty() ? lineUpReply(account) : team}})
        .with(more);
}

Json defence(Account& account) {
    std::vector<Json> squad = chosenBy(account);
    if (squad.empty())
        for (const Json& hero : account.itemsIn(BagKind::Hero))
            if (hero["pos"].toInt() > 0 && hero["level"].toInt() >= leastLevel)
                squad.push_back(Json::object({{"onlyId", hero["_id"]}, {"pos", battleCellOf(hero)}}));
    return Json::object({{"info", squad}});
}

// The line-up cannot be changed during the draw, the battles and the results.
Json defend(Account& account, const Json& asked) {
    const int current = phase(account);
    const bool bets = current >= FirstBets && current < Results && (current - FirstBets) % 2 == 0;
    if (current >= Draw && !bets) throw RequestRefused{refused, "当前阶段无法调整阵容"};
    account["crossTeam"] = squadOf(account, asked["fmt"]);
    return Json::object({{"result", 1}});
}

Json lineUp(Account& account, const Json& asked) {
    return handleRequest(account, "fmt.list", Json::object({{"acc2", target(account, asked).name}}));
}

void choose(Account& account) {
    const SeasonRanking ranks = ranking(account);
    const std::vector<std::string> all = ranks.accountNames();
    const long long own = rankOf(ranks, account.name) - 1, length = constant(ListLength)["value"].toInt(),
                    last = (long long)all.size();
    const long long turn = account["crossTurn"].toLong();
    account["crossTurn"] = turn + 1;
    std::vector<Json> chosen;
    long long at = std::clamp(own - length / 2 - turn % 3, 0ll, std::max(0ll, last - length - 1));
    for (; at < last && (long long)chosen.size() < length; ++at)
        if (at != own) chosen.push_back(all[std::size_t(at)]);
    account["crossList"] = chosen;
    account["crossListAt"] = nowMs() + constant(CoolDown)["value"].toLong() * 1000;
}

std::vector<Json::Entry> standing(const SeasonRanking& ranks, const Account& one) {
    return {{"rank", rankOf(ranks, one.name)}, {"point", ranks.pointsOf(one.name)}};
}

std::string signOf(Account& account) {
    return "s-" + account.name;
}

Json selection(Account& account) {
    const SeasonRanking ranks = ranking(account);
    std::vector<Json> rows;
    for (const Json& name : account["crossList"]) {
        Account& one = account.accounts.account(name.toString());
        rows.push_back(listed(one, standing(ranks, one)).with({{"sign", signOf(one)}}));
    }
    return Json::object({{"result", rows},
                         {"battleNumber", account["crossFights"]},
                         {"buyNumber", account["crossBought"]},
                         {"battleRefresh", account["crossListAt"]}})
        .with(standing(ranks, account));
}

Json ranks(Account& account, const Json& asked) {
    constexpr int shown = 50;
    begin(account);
    if (asked["type"].toInt() == 0) {
        if (account["crossList"].size() == 0) choose(account);
        return selection(account);
    }
    const SeasonRanking ranks = ranking(account);
    std::vector<Json> rows;
    for (const std::string& name : ranks.accountNames()) {
        if (int(rows.size()) == shown) break;
        Account& one = account.accounts.account(name);
        rows.push_back(listed(one, standing(ranks, one)));
    }
    return Json::object({{"result", rows}}).with(standing(ranks, account));
}

Json redraw(Account& account) {
    begin(account);
    if (phase(account) != Selection) throw RequestRefused{refused, "选拔赛已结束"};
    if (account["crossListAt"].toLong() > nowMs()) throw RequestRefused{refused, "刷新冷却中，请稍候"};
    choose(account);
    return selection(account);
}

void mayFight(Account& account) {
    if (phase(account) != Selection) throw RequestRefused{refused, "选拔赛已结束"};
    if (countsPoints()) throw RequestRefused{refused, "正在结算，请稍后再挑战"};
}

Json buyTries(Account& account, const Json& asked) {
    enum { NoGold = 1, NoMore, Bought };
    begin(account);
    mayFight(account);
    const long long number = asked["number"].toLong(), before = account["crossBought"].toLong();
    const long long cost = number * constant(PriceOfTry)["value"].toLong();
    const bool few = number < 1 || before + number > constant(MostBought)["value"].toLong();
    if (few || account["gold"].toLong() < cost) return Json::object({{"result", few ? NoMore : NoGold}});
    account.pay("gold", cost);
    account["crossBought"] = before + number;
    return Json::object({{"result", Bought}});
}

// Once a day, NPCs with a similar position attack the player.
void attack(Account& account) {
    if (account["crossAttackedDay"].toLong() == currentDay()) return;
    account["crossAttackedDay"] = currentDay();
    const std::vector<std::string> all = npcsAndSelf(ranking(account).accountNames(), account);
    const long long own = std::ranges::find(all, account.name) - all.begin();
    for (const long long at : {own + 1, own + 3, own - 1}) {
        if (at < 0 || at >= std::ssize(all)) continue;
        const std::string& name = all[std::size_t(at)];
        const bool wins = meeting(nextBattleSeed(account), account.accounts.account(name), account).isWon;
        account["crossAttacks"].append(Json::object({{"by", name}, {"won", wins}, {"revenge", 0}}));
    }
}

Json attacks(Account& account) {
    begin(account);
    attack(account);
    std::vector<Json> rows;
    long long lost = 0;
    const SeasonRanking ranks = ranking(account);
    for (const Json& one : account["crossAttacks"]) {
        Account& by = account.accounts.account(one["by"].toString());
        lost += one["won"].toLong();
        rows.push_back(listed(by, standing(ranks, by)).with({{"revengen", one["revenge"]}}));
    }
    return Json::object({{"winNum", (long long)rows.size() - lost}, {"loseNum", lost}, {"info", rows}});
}

// Marks one attack by this opponent as avenged, or as avenged in vain.
void takeRevenge(Account& account, const std::string& on, bool won) {
    std::vector<Json> all;
    bool open = false;
    for (const Json& one : account["crossAttacks"]) {
        const bool his = !open && one["by"].toString() == on && one["revenge"].toInt() == 0;
        open |= his;
        all.push_back(his ? one.with({{"revenge", won ? 1 : 2}}) : one);
    }
    if (!open) throw RequestRefused{refused, "已经复过仇了"};
    account["crossAttacks"] = all;
}

Json challenge(Account& account, const Json& asked) {
    begin(account);
    mayFight(account);
    Account& one = target(account, asked);
    const int kind = asked["type"].toInt();
    if (asked["z"].toString("-") != (kind == FromList ? signOf(one) : ""))
        throw RequestRefused{};  // The value must be the one from the list.
    if (kind == FromList && !has(account["crossList"], one.name)) throw RequestRefused{refused, "对手已变化"};
    const long long tries = constant(FreeTries)["value"].toLong() + account["crossBought"].toLong();
    if (account["crossFights"].toLong() >= tries) throw RequestRefused{noTries};
    const std::vector<BattleFighter> own = warriors(account, squadOf(account, asked["fmt"]));

    const BattleOutcome fight =
        simulateBattle({.seed = nextBattleSeed(account), .ownFighters = own, .enemies = defenders(one)});
    if (kind == Revenge) takeRevenge(account, one.name, fight.isWon);
    const long long before = account["crossPoints"].toLong(),
                    points = std::max(fight.isWon ? pointsForVictory : pointsForDefeat, -before);
    account["crossFights"] = account["crossFights"].toLong() + 1;
    account["crossFought"] = 1;
    account["crossPoints"] = before + points;
    const Json gain = itemRecord(fame, fight.isWon ? fameForVictory : fameForDefeat);
    account.addRewards(gain);
    std::vector<Json> items;
    if (fight.isWon)
        items = shuffledCards(account, giftRewards("cardsOfCrossContest"), account["crossFights"].toLong());
    return Json::object({{"win", fight.isWon ? 1 : 2},
                         {"battleInfo", Json::parse(fight.record)},
                         {"item", items},
                         {"coin", Json::array({gain})},
                         {"battlePower", totalPower(own)},
                         {"winPoint", points}});
}

Json apply(Account& account, const Json& asked) {
    begin(account);
    if (asked["type"].toInt() == 1) {
        if (phase(account) != SignUp) throw RequestRefused{refused, "报名已经结束"};
        if (const int place = rankOf(ranking(account), account.name); place > entering)
            throw RequestRefused{refused, fmt::format("积分前{}名方可报名，你列第{}名", entering, place)};
        account["crossSigned"] = 1;
    }
    return Json::object({{"sign", account["crossSigned"]}});
}

// The sixteen participants in the order of the bracket, so that the best meet last. NPCs take the positions of players
// who have not signed up.
std::vector<std::string> entrants(Account& account, const SeasonRanking& ranks) {
    std::vector<std::string> best = ranks.accountNames(), all;
    std::erase_if(best, [&](const std::string& name) {
        Account& one = account.accounts.account(name);
        return !one["lives"].toBool() && !one["crossSigned"].toBool();
    });
    for (const std::size_t seed : {0, 15, 7, 8, 4, 11, 3, 12, 2, 13, 5, 10, 6, 9, 1, 14})
        if (seed < best.size()) all.push_back(best[seed]);
    return all;
}

// The record of a match. It is fought only once and then stored for the week, because line-ups change.
Json matchOf(Account& account, const std::string& a, const std::string& b) {
    Account& shared = account.accounts.shared();
    for (const Json& one : shared.valueForPeriod(now().week, "crossMatches"))
        if (one["a"].toString() == a && one["b"].toString() == b) return one["record"];
    const Json record =
        Json::parse(meeting(nextBattleSeed(shared), account.accounts.account(a), account.accounts.account(b)).record);
    shared.valueForPeriod(now().week, "crossMatches").append(Json::object({{"a", a}, {"b", b}, {"record", record}}));
    return record;
}

const std::string& winner(Account& account, const std::string& a, const std::string& b) {
    const Json steps = matchOf(account, a, b)["d"];
    return steps[std::ptrdiff_t(steps.size()) - 1]["win"].toInt() == 1 ? a : b;
}

// The participants at the beginning of each round, and after the last one the winner.
std::vector<std::vector<std::string>> courses(Account& account, int finished) {
    std::vector<std::vector<std::string>> all = {entrants(account, ranking(account))};
    for (int round = 0; round < finished; ++round) {
        std::vector<std::string> next;
        const std::vector<std::string>& before = all.back();
        for (std::size_t i = 0; i < before.size(); i += 2)
            next.push_back(i + 1 < before.size() ? winner(account, before[i], before[i + 1]) : before[i]);
        all.push_back(next);
    }
    return all;
}

int finished(int phase) {
    return std::clamp((phase - FirstBets) / 2, 0, rounds);
}

Json bracket(Account& account) {
    if (phase(account) <= Draw) throw RequestRefused{refused, "淘汰赛尚未开始"};
    const auto all = courses(account, finished(phase(account)));
    std::vector<Json> players, winners;
    for (const std::string& name : all[0]) players.push_back(listed(account.accounts.account(name)));
    for (std::size_t round = 1; round < all.size(); ++round) {
        std::vector<Json> names;
        for (const std::string& name : all[round])
            names.push_back(fmt::format("{}#{}", serverOf(account.accounts.account(name)).id, name));
        winners.push_back(names);
    }
    return Json::object({{"all", players}, {"rem", winners}});
}

Json entered(Account& account) {
    return Json::object({{"count", entrants(account, ranking(account)).size()}});
}

Json match(Account& account, const Json& asked) {
    const int round = asked["round"].toInt(), index = asked["index"].toInt();
    if (asked["id"].toInt(-1) != 0) throw RequestRefused{};
    const auto all = courses(account, finished(phase(account)));
    if (round < 1 || round >= int(all.size())) throw RequestRefused{refused, "这场比赛尚未开始"};
    const std::vector<std::string>& there = all[std::size_t(round) - 1];
    const std::size_t first = std::size_t(std::max(index, 1) - 1) * 2;
    if (first + 1 >= there.size()) throw RequestRefused{refused, "这场比赛没有对手"};
    return matchOf(account, there[first], there[first + 1]);
}

Json championOf(long long edition, int rank, Account& one) {
    return Json::object({{"phase", edition},
                         {"rank", rank},
                         {"resId", one["resId"]},
                         {"cls", one["cls"]},
                         {"fashionId", one["fashionId"].toInt()},
                         {"name", one["name"]},
                         {"serverName", serverOf(one).name},
                         {"faction", one["guildName"].toString()}});
}

// The first three of the present contest.
std::vector<Json> champions(Account& account) {
    const auto all = courses(account, rounds);
    const std::vector<std::string>&four = all[2], &two = all[3];
    const std::string& best = all[4][0];
    const auto third =
        std::ranges::find_if(four, [&](const std::string& name) { return std::ranges::find(two, name) == two.end(); });
    std::vector<Json> three;
    for (const std::string& name : {best, two[0] == best ? two[1] : two[0], *third})
        three.push_back(championOf(edition(account), int(three.size()) + 1, account.accounts.account(name)));
    return three;
}

// The champions of the last contests. For contests before the first one of these servers, NPCs are drawn.
std::vector<Json> formerChampions(Account& account) {
    constexpr long long remembered = 4;
    Account::StoredValue kept = account.accounts.shared()["crossChampions"];
    std::vector<std::string> known = allByPower(account);
    known.resize(std::min(known.size(), std::size_t(12)));
    std::vector<Json> all;
    const long long now = edition(account);
    for (long long when = std::max(1ll, now - remembered); when <= now; ++when) {
        const std::size_t before = all.size();
        for (const Json& one : kept)
            if (one["phase"].toLong() == when) all.push_back(one);
        for (int rank = 1; rank <= 3 && all.size() < before + 3 && when < now; ++rank)
            all.push_back(championOf(when, rank,
                                     account.accounts.account(known[std::size_t(when * 5 + rank * 3) % known.size()])));
    }
    kept = all;
    return all;
}

Json history(Account& account) {
    std::vector<Json> all = formerChampions(account);
    if (phase(account) == Results && all.back()["phase"].toLong() != edition(account))
        for (const Json& one : champions(account)) all.push_back(one);
    return Json::object({{"info", all},
                         {"tag", int(account["crossToasted"].toLong() == currentDay())},
                         {"numer", account.itemCount(constant(Toast)["item"].toInt())}});
}

Json toast(Account& account, const Json& asked) {
    const int sort = asked["operType"].toInt(-1);
    if (sort != 0 && sort != 1) throw RequestRefused{};
    const bool big = sort == 1;
    if (account["crossToasted"].toLong() == currentDay()) throw RequestRefused{refused, "今日已敬过酒了"};
    const Json wine = constant(big ? BigToast : Toast);
    account.takeItems(wine["item"].toInt(), wine["num"].toLong());
    account["crossToasted"] = currentDay();
    const std::vector<Json> thanks = giftRewards(big ? "bigToast" : "toast");
    account.addRewards(thanks);
    return Json::object({{"rtnObj", thanks}});
}

Json bandOf(int kind, int place) {
    std::vector<Json> bands;
    for (const Json& row : designTable("data_kuafu_jiangli_kuafu_jiangli").rows())
        if (row["rewardtype"].toInt() == kind) bands.push_back(row);
    return ::positionBand(bands, place);
}

enum Prize { ForPoints = 1, ForKnockout };  // as in the table of rewards
constexpr ItemStackColumns columns = {"type", "itemid", "num"};

// Closes the ranking on Friday and rewards every player who has fought.
void payPoints(Account& account) {
    constexpr int reason = 24;
    SeasonRanking ranks = ranking(account);
    ranks.close();
    for (Account* one : realPlayers(account)) {
        if ((*one)["crossWeek"].toLong() != now().week || !(*one)["crossFought"].toBool()) continue;
        const int place = rankOf(ranks, one->name);
        addToRewardCentre(*one, reason, rewardCentreItemsFrom(bandOf(ForPoints, place), columns), {place});
    }
}

// Fights the battles of the present round, so that they are stored with the line-ups of that time.
void fightRound(Account& account) {
    courses(account, finished(phase(account)));
}

// Rewards players on Sunday for the round that they have reached.
void payKnockout(Account& account) {
    constexpr int reason = 25;
    const auto all = courses(account, rounds);
    for (Account* one : realPlayers(account)) {
        int place = 0;
        for (const std::vector<std::string>& there : all)
            if (std::ranges::find(there, one->name) != there.end()) place = int(there.size());
        const Json band = bandOf(ForKnockout, place);
        if (place > 0) addToRewardCentre(*one, reason, rewardCentreItemsFrom(band, columns), {band["title"]});
    }
    std::vector<Json> known = formerChampions(account);
    for (const Json& one : champions(account)) known.push_back(one);
    account.accounts.shared()["crossChampions"] = known;
}

}  // namespace

const StoredNamesRegistration crossContestKeeps = {
    "crossWeek",   "crossDay",       "crossPhase",   "crossPoints", "crossSigned", "crossTeam",    "crossList",
    "crossListAt", "crossTurn",      "crossFights",  "crossFought", "crossBought", "crossAttacks", "crossAttackedDay",
    "crossRanks",  "crossChampions", "crossToasted", "crossServer", "crossMatches"};
const HandlerRegistration crossContestAnswers = {{"cross.checkOpen", open},
                                                 {"cross.getTeam", defence},
                                                 {"cross.saveTeam", defend},
                                                 {"cross.showTeam", lineUp},
                                                 {"cross.crossRankList", ranks},
                                                 {"cross.crossReset", redraw},
                                                 {"cross.buyBattleNumber", buyTries},
                                                 {"cross.battleResult", attacks},
                                                 {"cross.crossPvp", challenge},
                                                 {"cross.crossApply", apply},
                                                 {"cross.crossStakeList", bracket},
                                                 {"cross.crossReportSize", entered},
                                                 {"cross.crossBattleInfoShow", match},
                                                 {"cross.crossHeroHistory", history},
                                                 {"cross.crossToast", toast}};
const DeadlineRegistration crossContestEndings = {
    {[](Account&) { return nextWeekdayTime(Friday, 22); }, payPoints},
    {[](Account&) { return nextWeekdayTime(Sunday, 19, 10); }, fightRound},
    {[](Account&) { return nextWeekdayTime(Sunday, 19, 40); }, fightRound},
    {[](Account&) { return nextWeekdayTime(Sunday, 20, 10); }, fightRound},
    {[](Account&) { return nextWeekdayTime(Sunday, 23); }, payKnockout}};

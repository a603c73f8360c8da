/*
 * Runs the contest on stored values: an account keeps its points, tries, opponents, attacks and
 * squad, and the shared account keeps matches and champions. The phase is worked out from the
 * clock when it is needed, and old counters are cleared by the first request that notices a new
 * week or day. Fights of the selection move points, which `ranking` puts in order. The bracket
 * itself is not stored: `roundParticipants` rebuilds it from the ranking and from `matchOf`, which
 * fights each pair once. The deadlines at the end close the ranking, fight rounds and give
 * rewards.
 */
#include <algorithm>
#include <array>
#include <cstdio>
#include <ctime>

#include "data/Price.h"
#include "standin/DeadlineRegistration.h"
#include "standin/DesignTables.h"
#include "standin/LineUp.h"
#include "standin/Opponents.h"
#include "standin/RewardCentre.h"
#include "standin/Rewards.h"
#include "standin/Social.h"

// The contest of several servers. Its phases follow the schedule in the tables: until Friday evening players fight for
// points, then they sign up, and on Sunday the best sixteen play a knockout. The stored value `crossPhase` puts an
// account into another phase.
namespace {

// From `FirstBets` on, each round of the knockout has one phase for bets and one for battles.
enum Phase { Closed, Selection, SignUp, Draw, FirstBets, Results = 12 };
enum ChallengeKind { FromList = 1, Revenge };
// These are ids of rows in the settings table, read through `settingRow`, so each number must
// match its row. That is why the count jumps from 7 to 11 and 13.
enum ContestSetting {
    FreeTries = 1,
    PriceOfTry,
    PriceStep,
    MaxBoughtTries,
    InitialPoints,
    ListLength,
    ListCooldown,
    Toast = 11,
    BigToast = 13
};
constexpr const char *scheduleTable = "data_kuafuzhanconfig_kuafuzhanconfig",
                     *settingsTable = "data_kuafu_configelse_kuafu_configelse";

struct Server {
    int id;
    const char* name;
};
// The first server is also the fallback of `serverOf`, and the order decides where NPCs belong, so
// moving an entry moves them to another server.
constexpr Server servers[] = {{7, "青竹听雨"}, {6, "落雁平沙"}, {5, "长河落日"}, {4, "孤城万仞"},
                              {3, "烟雨江南"}, {2, "塞外孤烟"}, {1, "华山论剑"}};

// Sixteen participants halve to one in four rounds, so the first two numbers belong together. The
// order of seeds in `participants` is written for sixteen as well.
constexpr int knockoutSize = 16, roundCount = 4, minHeroLevel = 40, maxHeroes = 6;
constexpr long long powerPerPoint = 3000, pointsForVictory = 15, pointsForDefeat = -5, fameForVictory = 60,
                    fameForDefeat = 20;

Json settingRow(int which) {
    return designTable(settingsTable).find(which);
}

struct WeekTime {
    // `second` counts from the beginning of Monday.
    long long week, second;
};
// Day 0 of the count is a Thursday, hence the 3: day 0 gives 3 days since Monday, and day 4 gives
// 0. The remainder is then turned into seconds, and the time of the day is added.
WeekTime weekTime() {
    return {currentWeek(), (currentDay() + 3) % 7 * secondsPerDay + secondOfDay()};
}

// Reading stops at the first character that does not fit, so text after the time is ignored and
// missing parts stay 0. "22:00:00" gives 79200, and so does a longer text that begins with it.
long long secondsOf(const std::string& time) {
    int hours = 0, minutes = 0, seconds = 0;
    std::sscanf(time.c_str(), "%d:%d:%d", &hours, &minutes, &seconds);
    return hours * 3600 + minutes * 60 + seconds;
}

// The last phase of the schedule that has begun. A start is written as "5_22:00:00", which is on Friday, or as
// "23:00:00", which is on the same day as the one before.
int currentPhase(const Account& account) {
    // A missing value reads as -1 and leaves the choice to the schedule. 0 is a phase of its own,
    // so `Closed` can be forced too.
    if (const int forcedPhase = account["crossPhase"].toInt(-1); forcedPhase >= 0) return forcedPhase;
    int last = Closed;
    long long day = 0;
    for (const Json& row : designTable(scheduleTable).rows()) {
        std::string start = row["starttime"].toString();
        // The digit before the underscore is the weekday, with 1 for Monday. "5_22:00:00" gives 4
        // * 86400 + 79200 = 424800; a following "23:00:00" keeps the day and gives 428400. Each
        // row that has begun replaces the one before, so the rows must be in order of time.
        if (start.find('_') == 1) {
            day = (start[0] - '1') * secondsPerDay;
            start = start.substr(2);
        }
        if (day + secondsOf(start) <= weekTime().second) last = row["id"].toInt();
    }
    return last;
}

// Whether points are being counted: between the first and the last time of "21:30:00_21:40:00_22:00:00".
bool isCountingPoints() {
    const std::string times = designTable(scheduleTable).find(int(Selection))["checktime"].toString();
    // Only the time of the day is compared, so the pause returns on each day of the selection.
    // Both ends are excluded: at 21:30:00 sharp, fights are still allowed.
    const long long time = weekTime().second % secondsPerDay;
    return time > secondsOf(times) && time < secondsOf(times.substr(times.rfind('_') + 1));
}

// The number of the contest. Three contests took place before the first one of these servers.
long long contestNumber(const Account& account) {
    constexpr long long before = 3;
    // Without a stored first day the contest counts as begun this week, which gives number 4. If
    // the first day was 100, its week is 103 / 7 = 14, and week 16 has the number 3 + 1 + 16 - 14
    // = 6.
    const long long began = account.accounts().shared()["rivalsBegan"].toLong(currentDay());
    return before + 1 + weekTime().week - (began + 3) / 7;
}

// NPCs named "rival…" are spread over all servers. A player belongs to the server that was logged into.
const Server& serverOf(const Account& one) {
    // The number after "rival" picks the server: "rival12" gives 12 % 7 = 5, which is the entry
    // with id 2. The name alone decides, so an NPC stays on its server without a stored value.
    if (one.name.starts_with("rival"))
        return servers[std::size_t(std::atoi(one.name.c_str() + 5)) % std::size(servers)];
    const auto own = std::ranges::find(servers, one["crossServer"].toInt(), &Server::id);
    return own == std::end(servers) ? servers[0] : *own;
}

// Resets what counts for a week or a day.
void resetExpiredState(Account& account) {
    // No timer clears these values, so a request has to call this before it reads points, tries or
    // attacks. Signing up counts for one week only. The chosen squad and the list of opponents are
    // left alone and carry over.
    if (account["crossWeek"].toLong() != weekTime().week) {
        account["crossWeek"] = weekTime().week;
        account["crossPoints"] = settingRow(InitialPoints)["value"];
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

// NPCs do not collect points; theirs follow from their strength, so an attack of 300000 gives 40 +
// 100 = 140. A player who has not been reset this week still holds points of an older contest, and
// these count as 0.
SeasonRanking ranking(Account& account) {
    return {account, "crossRanks", weekTime().week, [](const Account& one) {
                if (isNpc(one)) return 40 + one["attack"].toLong() / powerPerPoint;
                return one["crossWeek"].toLong() == weekTime().week ? one["crossPoints"].toLong() : 0;
            }};
}

// An account without points comes after all others.
int positionIn(const SeasonRanking& all, const std::string& name) {
    const int place = all.positionOf(name);
    return place ? place : int(all.accountNames().size()) + 1;
}

Account& requestedOpponent(Account& account, const Json& parameters) {
    const std::vector<std::string> all = accountsByPower(account);
    const std::string name = accountWithoutServer(parameters["targetAcc"]);
    // The name is looked up among the known accounts first, and `||` makes sure that `account()`
    // is not asked for any other name. The server in the request must also be the one that
    // `serverOf` gives.
    const bool known = std::ranges::find(all, name) != all.end();
    if (!known || serverOf(account.accounts().account(name)).id != parameters["targetIdx"].toInt())
        throw RequestRefused{"找不到该侠客"};
    return account.accounts().account(name);
}

Json contestReply(Account& account, const Json& parameters) {
    // `serverOf` reads this value later, so the server of a player is known only after this
    // request. Until then the first one of the list stands in.
    if (const Json server = parameters["idx"]; account["crossServer"].toInt() != server.toInt())
        account["crossServer"] = server;
    std::vector<Json> names;
    for (const Server& server : servers) names.push_back(server.name);
    return Json::object(
        {{"stateId", currentPhase(account)}, {"phase", contestNumber(account)}, {"serverNames", names}});
}

bool containsName(const Json& names, const std::string& name) {
    return std::ranges::any_of(names, [&](const Json& one) { return one.toString() == name; });
}

// Checks the chosen heroes and returns them with their cells. `squadCells` explains the format.
std::vector<Json> checkedSquad(const Account& account, const Json& squadText) {
    std::vector<Json> squad;
    bool hasOwnFigure = false;
    for (const auto& [id, cell] : squadCells(squadText.toString())) {
        const Json hero = account.findItem(BagKind::Hero, id);
        if (hero["level"].toInt() < minHeroLevel) throw RequestRefused{"武将未满四十级"};
        hasOwnFigure |= isOwnFigure(hero);
        squad.push_back(Json::object({{"onlyId", hero["_id"]}, {"pos", cell}}));
    }
    // An empty squad is refused here as well, because it lacks the own figure. One hero below the
    // lowest level has already refused the whole squad above.
    if (!hasOwnFigure || int(squad.size()) > maxHeroes) throw RequestRefused{"主角必须上阵"};
    return squad;
}

std::vector<BattleFighter> squadFighters(const Account& account, const std::vector<Json>& squad) {
    // There is one entry for each of the six cells, and 0 marks an empty one. Cells count from 1,
    // so cell 3 fills index 2, and a number out of range goes to the nearest end.
    std::vector<BattleFighter> all(maxHeroes, 0);
    for (const Json& one : squad) {
        const Json hero = account.findItem(BagKind::Hero, one["onlyId"]);
        const int cell = std::clamp(one["pos"].toInt(), 1, maxHeroes);
        all[std::size_t(cell) - 1] = battleFighterOf(account, hero);
    }
    return all;
}

// The heroes that were chosen for defence and knockout, without those that the player no longer has. If it is empty,
// the usual line-up fights.
std::vector<Json> chosenDefence(const Account& account) {
    // A hero who has taken a support position since the choice drops out too. The stored choice
    // itself is not changed, so the hero returns with the position given up.
    std::vector<Json> there;
    for (const Json& hero : account.itemsIn(BagKind::Hero))  // in this order, so that the own figure comes first
        for (const Json& one : account["crossTeam"])
            if (hero["_id"].toString() == one["onlyId"].toString() && hero["supportPos"].toInt() == 0)
                there.push_back(one);
    return there;
}

std::vector<BattleFighter> defenceFighters(const Account& account) {
    const std::vector<Json> squad = chosenDefence(account);
    return squad.empty() ? lineUpFighters(account) : squadFighters(account, squad);
}

// A battle in which both sides fight with their chosen defence.
BattleOutcome simulateMatch(unsigned seed, const Account& one, const Account& other) {
    return simulateBattle({.seed = seed, .ownFighters = defenceFighters(one), .enemies = defenceFighters(other)});
}

// Power and team belong together: both come from the chosen defence or, if that is empty, from the
// stored `attack` and the usual line-up.
Json accountRecord(const Account& account, const std::vector<Json::Entry>& more = {}) {
    const Server& server = serverOf(account);
    std::vector<Json> team;
    for (const Json& one : chosenDefence(account)) {
        const Json hero = account.findItem(BagKind::Hero, one["onlyId"]);
        team.push_back(Json::object({{"resId", hero["resId"]},
                                     {"cls", hero["cls"]},
                                     {"level", hero["level"]},
                                     {"star", hero["star"]},
                                     {"pos", one["pos"]}}));
    }
    return Json::object(
               {{"account", account.name},
                {"serverId", server.id},
                {"serverName", server.name},
                {"roleName", account["name"]},
                {"level", account["level"]},
                {"battlePower", team.empty() ? account["attack"].toLong() : totalPower(defenceFighters(account))},
                {"faction", account["guildName"].toString()},
                {"resTeam", team.empty() ? lineUpReply(account) : team}})
        .with(more);
}

// Without a choice, the usual line-up is proposed. Heroes below the lowest level are left out,
// since `checkedSquad` would refuse a squad that contains them.
Json defenceReply(const Account& account) {
    std::vector<Json> squad = chosenDefence(account);
    if (squad.empty())
        for (const Json& hero : account.itemsIn(BagKind::Hero))
            if (hero["pos"].toInt() > 0 && hero["level"].toInt() >= minHeroLevel)
                squad.push_back(Json::object({{"onlyId", hero["_id"]}, {"pos", battleCellOf(hero)}}));
    return Json::object({{"info", squad}});
}

// The line-up cannot be changed during the draw, the battles and the results.
Json saveDefence(Account& account, const Json& parameters) {
    const int current = currentPhase(account);
    // Bets take the even phases 4, 6, 8 and 10, and battles the odd ones between them. Saving is
    // therefore possible in phases 0 to 2 and in those four, and refused in 3, 5, 7, 9, 11 and 12.
    const bool bets = current >= FirstBets && current < Results && (current - FirstBets) % 2 == 0;
    if (current >= Draw && !bets) throw RequestRefused{"当前阶段无法调整阵容"};
    account["crossTeam"] = checkedSquad(account, parameters["fmt"]);
    return Json::object({{"result", 1}});
}

Json lineUpOfOpponent(Account& account, const Json& parameters) {
    return handleRequest(account, "fmt.list", Json::object({{"acc2", requestedOpponent(account, parameters).name}}));
}

void drawOpponents(Account& account) {
    const SeasonRanking ranks = ranking(account);
    const std::vector<std::string> all = ranks.accountNames();
    // `own` is an index from 0. For an account without points it equals `last`, one past the end,
    // so the list comes from the bottom of the ranking and nobody has to be skipped.
    const long long own = positionIn(ranks, account.name) - 1, length = settingRow(ListLength)["value"].toInt(),
                    last = (long long)all.size();
    const long long turn = account["crossTurn"].toLong();
    account["crossTurn"] = turn + 1;
    std::vector<Json> chosen;
    // The list surrounds the own position and shifts with each draw. With 100 names, a length of
    // 10 and index 40, the first draw starts at 35 and the third at 33. The upper limit leaves
    // room for one name more than needed, because the own one is skipped. It must not fall below
    // 0, since `clamp` needs its limits in order; a short ranking simply gives a shorter list.
    long long at = std::clamp(own - length / 2 - turn % 3, 0ll, std::max(0ll, last - length - 1));
    for (; at < last && (long long)chosen.size() < length; ++at)
        if (at != own) chosen.push_back(all[std::size_t(at)]);
    account["crossList"] = chosen;
    account["crossListAt"] = nowMs() + settingRow(ListCooldown)["value"].toLong() * 1000;
}

std::vector<Json::Entry> positionFields(const SeasonRanking& ranks, const Account& one) {
    return {{"rank", positionIn(ranks, one.name)}, {"point", ranks.pointsOf(one.name)}};
}

// `opponentsReply` sends this text with each opponent, and `fightOpponent` expects it back for a
// challenge from the list. Both must build it in the same way.
std::string signatureOf(const Account& account) {
    return "s-" + account.name;
}

Json opponentsReply(Account& account) {
    const SeasonRanking ranks = ranking(account);
    std::vector<Json> rows;
    for (const Json& name : account["crossList"]) {
        const Account& one = account.accounts().account(name.toString());
        rows.push_back(accountRecord(one, positionFields(ranks, one)).with({{"sign", signatureOf(one)}}));
    }
    return Json::object({{"result", rows},
                         {"battleNumber", account["crossFights"]},
                         {"buyNumber", account["crossBought"]},
                         {"battleRefresh", account["crossListAt"]}})
        .with(positionFields(ranks, account));
}

Json listOpponentsOrRanking(Account& account, const Json& parameters) {
    constexpr int shown = 50;
    resetExpiredState(account);
    // Type 0 asks for the opponents, any other for the top of the ranking. Opponents are drawn
    // here only if none are stored, so that opening the page again shows the same ones and does
    // not restart the cooldown.
    if (parameters["type"].toInt() == 0) {
        if (account["crossList"].listSize() == 0) drawOpponents(account);
        return opponentsReply(account);
    }
    const SeasonRanking ranks = ranking(account);
    std::vector<Json> rows;
    for (const std::string& name : ranks.accountNames()) {
        if (int(rows.size()) == shown) break;
        const Account& one = account.accounts().account(name);
        rows.push_back(accountRecord(one, positionFields(ranks, one)));
    }
    return Json::object({{"result", rows}}).with(positionFields(ranks, account));
}

Json redrawOpponents(Account& account) {
    resetExpiredState(account);
    if (currentPhase(account) != Selection) throw RequestRefused{"选拔赛已结束"};
    // This has to come before the draw, which sets the time of the next permitted one.
    if (account["crossListAt"].toLong() > nowMs()) throw RequestRefused{"刷新冷却中，请稍候"};
    drawOpponents(account);
    return opponentsReply(account);
}

// Buying tries and fighting both pass through here before gold or points move, so the ranking
// holds still while it is being counted.
void requireSelection(const Account& account) {
    if (currentPhase(account) != Selection) throw RequestRefused{"选拔赛已结束"};
    if (isCountingPoints()) throw RequestRefused{"正在结算，请稍后再挑战"};
}

Json buyTries(Account& account, const Json& parameters) {
    enum { NoGold = 1, NoMore, Bought };
    resetExpiredState(account);
    requireSelection(account);
    const long long number = parameters["number"].toLong(), before = account["crossBought"].toLong();
    const long long cost = number * settingRow(PriceOfTry)["value"].toLong();
    // A number below 1 is refused with the same result as too many, which also keeps the cost from
    // being zero or negative through the number. With a limit of 5 and 3 already bought, 2 more
    // are allowed and 3 are not. If gold is short as well, `NoMore` is the answer.
    const bool few = number < 1 || before + number > settingRow(MaxBoughtTries)["value"].toLong();
    if (few || account["gold"].toLong() < cost) return Json::object({{"result", few ? NoMore : NoGold}});
    account.pay("gold", cost);
    account["crossBought"] = before + number;
    return Json::object({{"result", Bought}});
}

// Once a day, NPCs with a similar position attack the player.
void simulateNpcAttacks(Account& account) {
    if (account["crossAttackedDay"].toLong() == currentDay()) return;
    account["crossAttackedDay"] = currentDay();
    const std::vector<std::string> all = withoutOtherPlayers(ranking(account).accountNames(), account);
    // In a list without the other players, index 10 is attacked by 11, 13 and 9. The first of the
    // list has no one above and meets only 1 and 3. An account that is not listed gets the index
    // past the end, so only the last NPC attacks.
    const long long own = std::ranges::find(all, account.name) - all.begin();
    for (const long long at : {own + 1, own + 3, own - 1}) {
        if (at < 0 || at >= std::ssize(all)) continue;
        const std::string& name = all[std::size_t(at)];
        // The NPC is the first side of the match, so `isWon` means that the player has lost. These
        // attacks do not move the player's points.
        const bool wins = simulateMatch(takeBattleSeed(account), account.accounts().account(name), account).isWon;
        account["crossAttacks"].append(Json::object({{"by", name}, {"won", wins}, {"revenge", 0}}));
    }
}

Json listAttacks(Account& account) {
    resetExpiredState(account);
    simulateNpcAttacks(account);
    std::vector<Json> rows;
    long long lost = 0;
    const SeasonRanking ranks = ranking(account);
    for (const Json& one : account["crossAttacks"]) {
        const Account& by = account.accounts().account(one["by"].toString());
        // `won` is told from the side of the attacker, so its sum is the number of the player's
        // defeats. The remaining rows are attacks that were repelled.
        lost += one["won"].toLong();
        rows.push_back(accountRecord(by, positionFields(ranks, by)).with({{"revengen", one["revenge"]}}));
    }
    return Json::object({{"winNum", (long long)rows.size() - lost}, {"loseNum", lost}, {"info", rows}});
}

// Marks one attack by this opponent as avenged, or as avenged in vain.
void markRevenge(Account& account, const std::string& on, bool won) {
    std::vector<Json> all;
    bool open = false;
    for (const Json& one : account["crossAttacks"]) {
        // Only the first open attack by this opponent is marked, so two attacks allow two acts of
        // revenge. A lost one is used up too: 1 stands for won and 2 for lost.
        const bool isAvenged = !open && one["by"].toString() == on && one["revenge"].toInt() == 0;
        open |= isAvenged;
        all.push_back(isAvenged ? one.with({{"revenge", won ? 1 : 2}}) : one);
    }
    if (!open) throw RequestRefused{"已经复过仇了"};
    account["crossAttacks"] = all;
}

Json fightOpponent(Account& account, const Json& parameters) {
    resetExpiredState(account);
    requireSelection(account);
    const Account& one = requestedOpponent(account, parameters);
    const int kind = parameters["type"].toInt();
    // A challenge from the list must carry the signature, and any other must carry an empty text.
    // A missing value reads as "-", which fits neither and is refused.
    if (parameters["z"].toString("-") != (kind == FromList ? signatureOf(one) : ""))
        throw RequestRefused{};  // The value must be the one from the list.
    if (kind == FromList && !containsName(account["crossList"], one.name)) throw RequestRefused{"对手已变化"};
    const long long tries = settingRow(FreeTries)["value"].toLong() + account["crossBought"].toLong();
    if (account["crossFights"].toLong() >= tries) throw RequestRefused{ErrorCode::NoChallengesLeft};
    // The squad is checked before a seed is taken and before anything is counted, so a refused
    // squad costs no try.
    const std::vector<BattleFighter> own = squadFighters(account, checkedSquad(account, parameters["fmt"]));

    const BattleOutcome fight =
        simulateBattle({.seed = takeBattleSeed(account), .ownFighters = own, .enemies = defenceFighters(one)});
    // This throws if no attack is open, so it stands before the changes to tries, points and
    // rewards. It needs the result of the battle and cannot come earlier.
    if (kind == Revenge) markRevenge(account, one.name, fight.isWon);
    // Points do not fall below zero. A defeat at 40 points takes 5, but at 3 points it takes only
    // 3, and the reply shows the loss that really happened.
    const long long before = account["crossPoints"].toLong(),
                    points = std::max(fight.isWon ? pointsForVictory : pointsForDefeat, -before);
    account["crossFights"] += 1;
    // `rewardPoints` passes over players without this mark, so the initial points alone earn
    // nothing.
    account["crossFought"] = 1;
    account["crossPoints"] = before + points;
    const Json gain = itemRecord(Currency::Fame, fight.isWon ? fameForVictory : fameForDefeat);
    account.addRewards(gain);
    std::vector<Json> items;
    if (fight.isWon)
        items = giveFirstCard(account, giftRewards("cardsOfCrossContest"), account["crossFights"].toLong());
    return Json::object({{"win", fight.isWon ? 1 : 2},
                         {"battleInfo", Json::parse(fight.record)},
                         {"item", items},
                         {"coin", Json::array({gain})},
                         {"battlePower", totalPower(own)},
                         {"winPoint", points}});
}

Json signUp(Account& account, const Json& parameters) {
    resetExpiredState(account);
    // Type 1 signs up; any other only asks for the present state, in every phase. The place is
    // checked at this moment and not stored, and `participants` looks at the ranking again later.
    if (parameters["type"].toInt() == 1) {
        if (currentPhase(account) != SignUp) throw RequestRefused{"报名已经结束"};
        if (const int place = positionIn(ranking(account), account.name); place > knockoutSize)
            throw RequestRefused{fmt::format("积分前{}名方可报名，你列第{}名", knockoutSize, place)};
        account["crossSigned"] = 1;
    }
    return Json::object({{"sign", account["crossSigned"]}});
}

// The sixteen participants in the order of the bracket, so that the best meet last. NPCs take the positions of players
// who have not signed up.
std::vector<std::string> participants(const Account& account, const SeasonRanking& ranks) {
    std::vector<std::string> best = ranks.accountNames(), all;
    std::erase_if(best, [&](const std::string& name) {
        const Account& one = account.accounts().account(name);
        return !isNpc(one) && !one["crossSigned"].toBool();
    });
    // Neighbours in the result fight each other. The two indices of each pair add up to 15, so the
    // first meets the sixteenth and the eighth meets the ninth. Indices 0 and 1 lie in different
    // halves and can meet only in the final. With fewer names, the missing seeds are passed over
    // and later ones move up.
    for (const std::size_t seed : {0, 15, 7, 8, 4, 11, 3, 12, 2, 13, 5, 10, 6, 9, 1, 14})
        if (seed < best.size()) all.push_back(best[seed]);
    return all;
}

// The record of a match. It is fought only once and then stored for the week, because line-ups change.
Json matchOf(Account& account, const std::string& a, const std::string& b) {
    Account& shared = account.accounts().shared();
    // The order of the names counts: a pair is found only as it was stored, with `a` as the first
    // side of the battle. The bracket keeps its order, so it asks for a pair in the same way each
    // time.
    for (const Json& one : shared.valueForPeriod(weekTime().week, "crossMatches"))
        if (one["a"].toString() == a && one["b"].toString() == b) return one["record"];
    const Json record = Json::parse(
        simulateMatch(takeBattleSeed(shared), account.accounts().account(a), account.accounts().account(b)).record);
    shared.valueForPeriod(weekTime().week, "crossMatches")
        .append(Json::object({{"a", a}, {"b", b}, {"record", record}}));
    return record;
}

// Only the record is stored, so the winner is read from its last step, where 1 means that `a` has
// won. The result refers to one of the arguments, which must outlive it.
const std::string& winnerOf(Account& account, const std::string& a, const std::string& b) {
    const Json steps = matchOf(account, a, b)["d"];
    return steps[std::ptrdiff_t(steps.listSize()) - 1]["win"].toInt() == 1 ? a : b;
}

// The participants at the beginning of each round, and after the last one the winner.
std::vector<std::vector<std::string>> roundParticipants(Account& account, int finished) {
    std::vector<std::vector<std::string>> all = {participants(account, ranking(account))};
    for (int round = 0; round < finished; ++round) {
        std::vector<std::string> next;
        // This refers into `all`, so the new round may be added only after the loop; growing the
        // vector earlier could move the names away.
        const std::vector<std::string>& before = all.back();
        // With sixteen names and two finished rounds the lists have 16, 8 and 4 names. Someone
        // without a neighbour goes on without a battle. Matches that have not been fought yet are
        // fought and stored on the way.
        for (std::size_t i = 0; i < before.size(); i += 2)
            next.push_back(i + 1 < before.size() ? winnerOf(account, before[i], before[i + 1]) : before[i]);
        all.push_back(next);
    }
    return all;
}

// Each round takes two phases and is finished when the next bets begin: phases 4 and 5 give 0, 6
// and 7 give 1, 11 gives 3 and 12 gives 4. Earlier phases would be negative and are raised to 0.
int finishedRounds(int phase) {
    return std::clamp((phase - FirstBets) / 2, 0, roundCount);
}

Json bracketReply(Account& account) {
    if (currentPhase(account) <= Draw) throw RequestRefused{"淘汰赛尚未开始"};
    const auto all = roundParticipants(account, finishedRounds(currentPhase(account)));
    std::vector<Json> players, winners;
    for (const std::string& name : all[0]) players.push_back(accountRecord(account.accounts().account(name)));
    // The first round is already sent as full records, so the later ones need only a server and a
    // name, such as "7#suifeng".
    for (std::size_t round = 1; round < all.size(); ++round) {
        std::vector<Json> names;
        for (const std::string& name : all[round])
            names.push_back(fmt::format("{}#{}", serverOf(account.accounts().account(name)).id, name));
        winners.push_back(names);
    }
    return Json::object({{"all", players}, {"rem", winners}});
}

Json participantCountReply(Account& account) {
    return Json::object({{"count", participants(account, ranking(account)).size()}});
}

Json matchReply(Account& account, const Json& parameters) {
    const int round = parameters["round"].toInt(), index = parameters["index"].toInt();
    if (parameters["id"].toInt(-1) != 0) throw RequestRefused{};
    const auto all = roundParticipants(account, finishedRounds(currentPhase(account)));
    // The list has one entry more than there are finished rounds. After two rounds it has three,
    // so rounds 1 and 2 can be shown and round 3 is refused.
    if (round < 1 || round >= int(all.size())) throw RequestRefused{"这场比赛尚未开始"};
    const std::vector<std::string>& there = all[std::size_t(round) - 1];
    // Matches count from 1 and take two names each: match 3 is between indices 4 and 5. A number
    // below 1 shows the first match. Whoever went on without an opponent has no record, which the
    // next check catches.
    const std::size_t first = std::size_t(std::max(index, 1) - 1) * 2;
    if (first + 1 >= there.size()) throw RequestRefused{"这场比赛没有对手"};
    return matchOf(account, there[first], there[first + 1]);
}

Json championRecord(long long edition, int rank, const Account& one) {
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
std::vector<Json> presentChampions(Account& account) {
    const auto all = roundParticipants(account, roundCount);
    // After all four rounds, index 2 holds the semi-finalists, index 3 the finalists and index 4
    // the winner. No battle decides the third place; it goes to the first semi-finalist in the
    // bracket who missed the final. This needs two names in `two` and at least one more in `four`.
    const std::vector<std::string>&four = all[2], &two = all[3];
    const std::string& best = all[4][0];
    const auto third =
        std::ranges::find_if(four, [&](const std::string& name) { return std::ranges::find(two, name) == two.end(); });
    std::vector<Json> three;
    for (const std::string& name : {best, two[0] == best ? two[1] : two[0], *third})
        three.push_back(
            championRecord(contestNumber(account), int(three.size()) + 1, account.accounts().account(name)));
    return three;
}

// The champions of the last contests. For contests before the first one of these servers, NPCs are drawn.
std::vector<Json> formerChampions(Account& account) {
    constexpr long long remembered = 4;
    Account::StoredValue kept = account.accounts().shared()["crossChampions"];
    std::vector<std::string> known = accountsByPower(account);
    known.resize(std::min(known.size(), std::size_t(12)));
    std::vector<Json> all;
    const long long now = contestNumber(account);
    // In contest 10 this runs from 6 to 10, and in contest 4 from 1 to 4. Stored champions come
    // first and gaps are filled up to three, but not for the present contest, which may still be
    // undecided. The result is written back, so drawn names stay and older contests drop out.
    for (long long when = std::max(1ll, now - remembered); when <= now; ++when) {
        const std::size_t before = all.size();
        for (const Json& one : kept)
            if (one["phase"].toLong() == when) all.push_back(one);
        for (int rank = 1; rank <= 3 && all.size() < before + 3 && when < now; ++rank)
            all.push_back(championRecord(
                when, rank, account.accounts().account(known[std::size_t(when * 5 + rank * 3) % known.size()])));
    }
    kept = all;
    return all;
}

Json listChampions(Account& account) {
    std::vector<Json> all = formerChampions(account);
    // The results are out before `rewardKnockout` stores the champions. Until then they are added
    // to this reply only, and the comparison of numbers keeps them from appearing twice
    // afterwards.
    if (currentPhase(account) == Results && all.back()["phase"].toLong() != contestNumber(account))
        for (const Json& one : presentChampions(account)) all.push_back(one);
    return Json::object({{"info", all},
                         {"tag", int(account["crossToasted"].toLong() == currentDay())},
                         {"numer", account.itemCount(settingRow(Toast)["item"].toInt())}});
}

Json toastChampions(Account& account, const Json& parameters) {
    const int sort = parameters["operType"].toInt(-1);
    if (sort != 0 && sort != 1) throw RequestRefused{};
    const bool big = sort == 1;
    // Both kinds of toast share this day, so only one of them is possible daily. The wine is taken
    // before the day is marked and the thanks are given.
    if (account["crossToasted"].toLong() == currentDay()) throw RequestRefused{"今日已敬过酒了"};
    const Json wine = settingRow(big ? BigToast : Toast);
    account.takeItems(wine["item"].toInt(), wine["num"].toLong());
    account["crossToasted"] = currentDay();
    const std::vector<Json> thanks = giftRewards(big ? "bigToast" : "toast");
    account.addRewards(thanks);
    return Json::object({{"rtnObj", thanks}});
}

Json rewardBand(int kind, int place) {
    std::vector<Json> bands;
    for (const Json& row : designTable("data_kuafu_jiangli_kuafu_jiangli").rows())
        if (row["rewardtype"].toInt() == kind) bands.push_back(row);
    return ::positionBand(bands, place);
}

enum RewardKind { ForPoints = 1, ForKnockout };  // as in the table of rewards
constexpr ItemStackColumns rewardItemColumns = {"type", "itemid", "num"};

// Closes the ranking on Friday and rewards every player who has fought.
void rewardPoints(Account& account) {
    constexpr int reason = 24;
    SeasonRanking ranks = ranking(account);
    // The ranking is closed before any place is read, so that all rewards rest on the same final
    // order.
    ranks.close();
    for (Account* one : realPlayers(account)) {
        // The mark of a player who has not been reset this week belongs to an older contest, so
        // the week is checked along with it.
        if ((*one)["crossWeek"].toLong() != weekTime().week || !(*one)["crossFought"].toBool()) continue;
        const int place = positionIn(ranks, one->name);
        addToRewardCentre(*one, reason, rewardCentreItemsFrom(rewardBand(ForPoints, place), rewardItemColumns),
                          {place});
    }
}

// Fights the battles of the present round, so that they are stored with the line-ups of that time.
void fightPresentRound(Account& account) {
    // The returned rounds are not needed here. Matches that are already stored are not fought
    // again, so a repeated call in the same phase changes no result.
    roundParticipants(account, finishedRounds(currentPhase(account)));
}

// Rewards players on Sunday for the round that they have reached.
void rewardKnockout(Account& account) {
    constexpr int reason = 25;
    const auto all = roundParticipants(account, roundCount);
    for (Account* one : realPlayers(account)) {
        int place = 0;
        // Later rounds overwrite earlier ones, so the place is the size of the last round reached:
        // 16 for a defeat in the first battle, 2 for the loser of the final and 1 for the winner.
        // Players outside the bracket keep 0 and get nothing.
        for (const std::vector<std::string>& there : all)
            if (std::ranges::find(there, one->name) != there.end()) place = int(there.size());
        const Json band = rewardBand(ForKnockout, place);
        if (place > 0) addToRewardCentre(*one, reason, rewardCentreItemsFrom(band, rewardItemColumns), {band["title"]});
    }
    // The former champions are fetched first, which also drops contests older than the last four,
    // so the stored list does not grow from week to week.
    std::vector<Json> known = formerChampions(account);
    for (const Json& one : presentChampions(account)) known.push_back(one);
    account.accounts().shared()["crossChampions"] = known;
}

}  // namespace

// The names include values of the shared account, such as `crossMatches` and `crossChampions`,
// beside those of single players.
const StoredNamesRegistration crossContestStoredNames = {
    "crossWeek",   "crossDay",       "crossPhase",   "crossPoints", "crossSigned", "crossTeam",    "crossList",
    "crossListAt", "crossTurn",      "crossFights",  "crossFought", "crossBought", "crossAttacks", "crossAttackedDay",
    "crossRanks",  "crossChampions", "crossToasted", "crossServer", "crossMatches"};
const HandlerRegistration crossContestHandlers = {{"cross.checkOpen", contestReply},
                                                  {"cross.getTeam", defenceReply},
                                                  {"cross.saveTeam", saveDefence},
                                                  {"cross.showTeam", lineUpOfOpponent},
                                                  {"cross.crossRankList", listOpponentsOrRanking},
                                                  {"cross.crossReset", redrawOpponents},
                                                  {"cross.buyBattleNumber", buyTries},
                                                  {"cross.battleResult", listAttacks},
                                                  {"cross.crossPvp", fightOpponent},
                                                  {"cross.crossApply", signUp},
                                                  {"cross.crossStakeList", bracketReply},
                                                  {"cross.crossReportSize", participantCountReply},
                                                  {"cross.crossBattleInfoShow", matchReply},
                                                  {"cross.crossHeroHistory", listChampions},
                                                  {"cross.crossToast", toastChampions}};
// Each entry pairs a function for the next time with the work to do then. The last one asks for
// all four rounds, so it also fights matches that no earlier deadline or request has stored.
const DeadlineRegistration crossContestDeadlines = {
    {[](Account&) { return nextWeekdayTimeMs(Friday, 22); }, rewardPoints},
    {[](Account&) { return nextWeekdayTimeMs(Sunday, 19, 10); }, fightPresentRound},
    {[](Account&) { return nextWeekdayTimeMs(Sunday, 19, 40); }, fightPresentRound},
    {[](Account&) { return nextWeekdayTimeMs(Sunday, 20, 10); }, fightPresentRound},
    {[](Account&) { return nextWeekdayTimeMs(Sunday, 23); }, rewardKnockout}};

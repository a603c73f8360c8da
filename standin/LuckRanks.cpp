/*
 * Runs two seasonal draw activities and rewards their rankings through one set of functions,
 * driven by a Board for each activity that names its stored values and its prize function. Every
 * handler passes through begin, which zeroes values stamped with another season, before it reads
 * or changes them. Draws and recruiting raise a stored score, which scoreOf, ranking and placeOf
 * turn into a place. At the end of the period a deadline calls pay, which ranks in the same way.
 * The first day of a season serves as its identity: it stamps the values, picks the season's
 * heroes and decides what the pools offer.
 */
#include <algorithm>

#include "standin/Calendar.h"
#include "standin/Chance.h"
#include "standin/DeadlineRegistration.h"
#include "standin/Design.h"
#include "standin/Luck.h"
#include "standin/Opens.h"
#include "standin/Recruit.h"
#include "standin/Rivals.h"
#include "standin/Welfare.h"

// Draws that lead up a ranking: the limited heroes and the lucky pool. The ranking is rewarded when the activity ends.
namespace {

using enum HubPageId;

constexpr long long fortnight = 14;
// Lies beyond the last place that heroesFor rewards with a hero, which is 50, so an account
// outside the ranking falls into none of its bands.
constexpr int unranked = 1000;

// The ranking of one draw activity.
struct Board {
    HubPageId activity;
    // The names of the stored values.
    StoredName season, score, luck, points, chests;
    // NPCs have a multiple of `each` as their score, and fewer than `steps` of them.
    int steps, each;
    // A reason of data_lingjiang_lingjiang.
    int reason;
    // Called once for each rewarded account. It takes the account as well as the place because
    // heroesFor also looks at unopened chests.
    std::vector<Json> (*prizes)(Account& account, int place, long long season);
};

long long scoreOf(Account& one, const Board& board, long long season) {
    // The score of an NPC is computed from its name and the season, so nothing has to be stored
    // for it and it changes with the season. With 30 steps of 10 it lies between 0 and 290.
    if (one["lives"].toBool())
        return (long long)(std::hash<std::string>()(one.name + std::to_string(season)) % std::size_t(board.steps)) *
               board.each;
    // An account that has not been through begin this season still holds old values. The stamp
    // makes them count as 0 here, so other accounts can be ranked without changing them.
    return one[board.season].toLong() == season ? one[board.score].toLong() : 0;
}

// Account names, the best first. Accounts without points are left out.
std::vector<std::string> ranking(Account& account, const Board& board, long long season) {
    return rankedByPoints(account, [&](Account& one) { return scoreOf(one, board, season); });
}

// Places count from 1, while the position in the list counts from 0.
int placeOf(const std::vector<std::string>& ranked, const Account& account) {
    const auto own = std::ranges::find(ranked, account.name);
    return own == ranked.end() ? unranked : int(own - ranked.begin()) + 1;
}

// Clears luck, points and chests of an earlier season.
void begin(Account& account, const Board& board) {
    // The stored first day tells whether the values belong to the current season. Calling this
    // again within a season changes nothing, so it can stand before any access.
    const long long now = activitySeason(board.activity).firstDay, last = account[board.season].toLong();
    if (last == now) return;
    account[board.season] = now;
    for (const StoredName what : {board.score, board.luck, board.points}) account[what] = 0;
    // One flag for each chest, 0 while unopened, at the position of its goal in
    // activityGoals(LimitedHero). openChest writes by that position, so the goals must not
    // outnumber the five flags.
    account[board.chests] = Json::array({0, 0, 0, 0, 0});
}

// Moves the rewards to the reward centre when the activity ends.
void pay(Account& account, const Board& board) {
    const long long season = activitySeason(board.activity).firstDay;
    // Ranked once for all accounts, before any reward is handed out.
    const std::vector<std::string> ranked = ranking(account, board, season);
    for (Account* one : realPlayers(account)) {
        // Besides leaving out those who did not take part, this keeps accounts with an older stamp
        // away from heroesFor, which reads stored score and chests without checking their season.
        if (scoreOf(*one, board, season) == 0) continue;
        const int place = placeOf(ranked, *one);
        const std::vector<Json> things = board.prizes(*one, place, season);
        if (!things.empty()) addToRewardCentre(*one, board.reason, things, {place});
    }
}

// The functions hold a reference to the board, so it must outlive the deadline. The two boards are
// constants of this file and do.
Deadline endingOf(const Board& board) {
    return {[&](Account&) { return endOfPeriod(board.activity); }, [&](Account& account) { pay(account, board); }};
}

constexpr int heroCosts = 500, heroVip = 0, luckOfDraw = 4, fullLuck = 100, pointsOfDraw = 10;

// The three heroes of the season. They change each time.
std::vector<int> greatHeroes(long long season) {
    std::vector<int> all;
    for (const Json& row : designTable("data_jiuguan_jiuguan").rows())
        if (designTable("data_card_card").find(row["cardid"])["star"][0].toInt() >= 5)
            all.push_back(row["cardid"].toInt());
    // Counts whole fortnights, so seasons a fortnight apart get consecutive numbers.
    const std::size_t first = std::size_t(season / fortnight);
    // The first hero rotates through the first five of the list, the other two through the rest,
    // two further each season. With 12 heroes and season 28 the number is 2, which gives the
    // positions 2, 5 + 4 % 7 = 9 and 5 + 5 % 7 = 10. The list needs at least seven entries: with
    // five the remainder would divide by zero, and with six the last two heroes would be the same.
    return {all[first % 5], all[5 + first * 2 % (all.size() - 5)], all[5 + (first * 2 + 1) % (all.size() - 5)]};
}

// The chests that can be opened, by number.
std::map<int, Json> chestsFor(Account& account) {
    // The key is the position among the goals, which is also the index that a request names. The
    // season is not checked here, so callers run begin first or, like pay, leave out accounts
    // without a current score.
    std::map<int, Json> all;
    int number = 0;
    for (const Json& chest : activityGoals(LimitedHero)) {
        if (account["limitScore"].toInt() >= chest["goal"].toInt() && account["limitChests"][number].toInt() == 0)
            all[number] = chest;
        ++number;
    }
    return all;
}

// The rewards for a position, and the contents of chests that were not opened.
std::vector<Json> heroesFor(Account& account, int place, long long season) {
    const std::vector<int> heroes = greatHeroes(season);
    std::vector<int> won;
    // The bands are place 1, places 2 and 3, 4 to 20, and 21 to 50. The settings reward1 to
    // reward3 in limitHero describe the first three to the player, so both have to change
    // together.
    if (place == 1) won = {heroes[0], heroes[1]};
    if (place == 2 || place == 3) won = {heroes[1], heroes[2]};
    if (place > 3 && place <= 20) won = {heroes[2]};
    if (place > 20 && place <= 50) won = {randomRecruitableHero(account, 5)};
    std::vector<Json> things;
    for (const int hero : won) things.push_back(Json::object({{"id", hero}, {"type", ItemKind::Hero}, {"num", 1}}));
    // Does not depend on the place: someone ranked 300th still receives the chests that were
    // earned but left closed.
    for (const auto& [number, chest] : chestsFor(account))
        for (const Json& one : rewardCentreItemsFrom(chest, rewardColumns)) things.push_back(one);
    return things;
}

const Board heroBoard{LimitedHero, "limitSeason", "limitScore", "limitLuck", "limitPoints", "limitChests",
                      30,          pointsOfDraw,  22,           heroesFor};

Json heroState(Account& account) {
    begin(account, heroBoard);
    const long long season = activitySeason(LimitedHero).firstDay;
    const int luck = account["limitLuck"].toInt();
    const std::vector<std::string> ranked = ranking(account, heroBoard, season);
    std::vector<Json> first;
    // At most 20 rows are sent. Their runkid counts from 0, whereas player_rank counts from 1.
    for (std::size_t i = 0; i < std::min<std::size_t>(ranked.size(), 20); ++i) {
        Account& one = account.accounts.account(ranked[i]);
        first.push_back(
            Json::object({{"runkid", int(i)}, {"username", one["name"]}, {"score", scoreOf(one, heroBoard, season)}}));
    }
    // The draws left until full luck are rounded up: luck 0 gives 103 / 4 = 25 and luck 96 gives 7
    // / 4 = 1.
    return Json::object({{"act_rest_time", remainingMsOf(LimitedHero) / 1000},
                         {"actEndTime_inMS", activitySeason(LimitedHero).endsAtMs},
                         {"free_rest_time", std::max(0ll, account["limitFreeAt"].toLong() - nowSeconds())},
                         {"gold_cost", heroCosts},
                         {"luck_num", luck},
                         {"max_luck_num", fullLuck},
                         {"rest_luck_num", (fullLuck - luck + luckOfDraw - 1) / luckOfDraw},
                         {"player_score", account["limitScore"]},
                         {"player_rank", placeOf(ranked, account)},
                         {"rlblist", first},
                         {"packgeState", account["limitChests"]}});
}

Json limitHero(Account& account) {
    const std::vector<int> heroes = greatHeroes(activitySeason(LimitedHero).firstDay);
    std::vector<Json> needed, things;
    for (const Json& chest : activityGoals(LimitedHero)) {
        needed.push_back(chest["goal"]);
        things.push_back(rewardsFromRow(chest, rewardColumns));
    }
    const Json settings = Json::object({{"card1", heroes[0]},
                                        {"card2", heroes[1]},
                                        {"card3", heroes[2]},
                                        {"reward1", Json::array({heroes[0], heroes[1]})},
                                        {"reward2", Json::array({heroes[1], heroes[2]})},
                                        {"reward3", Json::array({heroes[2]})},
                                        {"reward4", Json::array({1})},
                                        {"scoreLimit", needed},
                                        {"probItems", things},
                                        {"vip", heroVip}});
    // heroState runs begin, so the stored values in the answer belong to the current season.
    return heroState(account).with({{"act_start_time", dateText(activitySeason(LimitedHero).beginsAtMs)},
                                    {"act_end_time", dateText(activitySeason(LimitedHero).endsAtMs)},
                                    {"lcb", settings}});
}

// Full luck makes sure that the first of the season's heroes comes, and is then used up.
Json drawHero(Account& account, const Json& asked) {
    requireActivity(LimitedHero);
    begin(account, heroBoard);
    if (asked["isFree"].toInt() == 1) {
        if (account["limitFreeAt"].toLong() > nowSeconds()) throw RequestRefused{};
        // Kept in seconds, to compare with nowSeconds. The next free draw comes with the start of
        // the next day, not 24 hours later, and begin leaves this time alone when the season
        // changes.
        account["limitFreeAt"] = startOfDayMs(currentDay() + 1) / 1000;
    } else {
        if (account["vip"].toInt() < heroVip) throw RequestRefused{};
        account.pay("gold", heroCosts);
    }
    struct Odds {
        int quality, weight;
    };
    // The weights add up to 100 and so read as percentages.
    constexpr Odds odds[] = {{3, 75}, {4, 22}, {5, 3}};
    // This draw's own luck counts already. Starting from 0, the 24th draw stores 96 and the 25th
    // reaches 100, which brings the hero. Luck falls back to 0 only then, even if chance brought
    // the same hero earlier.
    const int luck = account["limitLuck"].toInt() + luckOfDraw;
    const int card = luck >= fullLuck ? greatHeroes(activitySeason(LimitedHero).firstDay)[0]
                                      : randomRecruitableHero(account, drawWeighted(account, odds).quality);
    account["limitLuck"] = luck >= fullLuck ? 0 : luck;
    account["limitScore"] = account["limitScore"].toInt() + pointsOfDraw;
    // These values replace those of heroState, so the answer shows luck 100 for the draw that used
    // it up, although 0 is already stored.
    return heroState(account).with({{"luck_num", std::min(luck, fullLuck)},
                                    {"get_score", pointsOfDraw},
                                    {"probItem", recruitHero(account, card)}});
}

Json openChest(Account& account, const Json& asked) {
    begin(account, heroBoard);
    // A request without an index becomes -1, which no chest has, and is refused below.
    const int number = asked["index"].toInt(-1);
    // Collected before the flag is set, because the chest no longer qualifies afterwards and its
    // rewards are still read from here.
    const std::map<int, Json> waiting = chestsFor(account);
    if (!waiting.contains(number)) throw RequestRefused{};
    const Json taken = account["limitChests"];
    std::vector<Json> all(taken.begin(), taken.end());
    all[std::size_t(number)] = 1;
    account["limitChests"] = all;
    account.addRewards(rewardsFromRow(waiting.at(number), rewardColumns));
    return Json::object({{"0", ""}});
}

// The two lucky pools. Each has ten prizes in the order of its ring, the last two of which depend on the season.
enum About { Heroes = 1, Pets };
// The names are the draws that possibleRewards is asked for: one list for every season and one for
// each kind of season.
struct Pool {
    int costs;
    const char *usual, *ofHeroes, *ofPets;
};
// A request picks a pool by its position here plus 1, and poolState lists costs and prizes in this
// order.
constexpr Pool pools[] = {{20, "luck", "luckOfHeroes", "luckOfPets"},
                          {150, "greatLuck", "greatLuckOfHeroes", "greatLuckOfPets"}};

// The place itself is the key in the prize table. The other parameters are there only to fit
// Board::prizes.
std::vector<Json> prizesFor(Account&, int place, long long) {
    return rewardCentreItemsFrom(designTable("data_lucky_jiangli_lucky_jiangli").find(place), rewardColumns);
}

// NPC scores are multiples of the cheaper pool's cost, from 0 to 39 * 20 = 780.
const Board poolBoard{LuckyPool,    "poolSeason", "poolScore",    "poolLuck", "poolPoints",
                      "poolChests", 40,           pools[0].costs, 23,         prizesFor};

// Seasons alternate. In one the pools have heroes and cost points that recruiting brings; in the other they have pets
// and cost gold.
About about() {
    // A season starting on day 42 is number 3, which is odd and has heroes. The one starting on
    // day 56 is number 4 and has pets.
    return activitySeason(LuckyPool).firstDay / fortnight % 2 == 1 ? Heroes : Pets;
}

// The order is part of the answer: drawFromPool reports a position in this list, and poolState
// sends the ring in the same order.
std::vector<Json> prizesOf(const Pool& pool) {
    std::vector<Json> all = possibleRewards(pool.usual);
    for (const Json& one : possibleRewards(about() == Heroes ? pool.ofHeroes : pool.ofPets)) all.push_back(one);
    return all;
}

Json listed(const Json& lot) {
    return Json::object({{"id", lot["item"]}, {"type", lot["type"]}, {"num", lot["num"]}});
}

Json poolState(Account& account) {
    constexpr int forPoints = 1, forGold = 2;
    begin(account, poolBoard);
    // Both pools share one flat list, the prizes of the first pool before those of the second.
    std::vector<Json> prizes, costs;
    for (const Pool& pool : pools) {
        costs.push_back(pool.costs);
        for (const Json& one : prizesOf(pool)) prizes.push_back(listed(one));
    }
    const Season season = activitySeason(LuckyPool);
    return Json::object({{"0", ""},
                         {"rtnObj", Json::object({{"activityType", int(about())},
                                                  {"startTime", dateText(season.beginsAtMs)},
                                                  {"endTime", dateText(season.endsAtMs)},
                                                  {"endTimeMS", season.endsAtMs},
                                                  {"bonus", prizes},
                                                  {"point", account["poolPoints"]},
                                                  {"cost", costs},
                                                  {"costType", about() == Heroes ? forPoints : forGold}})}});
}

Json drawFromPool(Account& account, const Json& asked) {
    requireActivity(LuckyPool);
    begin(account, poolBoard);
    const int which = asked["actType"].toInt() - 1;
    if (which < 0 || which >= int(std::size(pools))) throw RequestRefused{};
    const Pool& pool = pools[which];
    // Points were already added to the score when recruiting brought them, so spending them must
    // not count again. Gold counts towards the score only here.
    if (about() == Heroes) {
        account.pay("poolPoints", pool.costs);
    } else {
        account.pay("gold", pool.costs);
        account["poolScore"] = account["poolScore"].toLong() + pool.costs;
    }
    const std::vector<Json> lots = prizesOf(pool);
    // Must stay a reference into lots, as the position is worked out from its address. The third
    // prize lies 2 behind the start and is reported as 3.
    const Json& one = drawWeighted(account, lots);
    account.addRewards(itemRecordFromRow(one));
    return Json::object({{"0", ""},
                         {"rtnObj", Json::object({{"index", (long long)(&one - lots.data()) + 1},
                                                  {"getItem", Json::array({listed(one)})},
                                                  {"point", account["poolPoints"]}})}});
}

Json poolRanks(Account& account) {
    begin(account, poolBoard);
    const long long season = activitySeason(LuckyPool).firstDay;
    const std::vector<std::string> ranked = ranking(account, poolBoard, season);
    std::vector<Json> first;
    for (std::size_t i = 0; i < std::min<std::size_t>(ranked.size(), 50); ++i) {
        Account& one = account.accounts.account(ranked[i]);
        first.push_back(Json::object({{"name", one["name"]}, {"point", scoreOf(one, poolBoard, season)}}));
    }
    // The player's own rank and score are sent even when they are not among the 50 rows, with rank
    // 1000 for someone without a score.
    return Json::object(
        {{"0", ""},
         {"rtnObj",
          Json::object({{"ranks", first}, {"rank", placeOf(ranked, account)}, {"point", account["poolScore"]}})}});
}

}  // namespace

// Returns the points that were credited, which is 0 while the pool is closed or has pets. Points
// to spend and score rise together, but a draw lowers only the former: after 50 points and a draw
// for 20, 30 are left and the score is still 50.
int addLuckyPoolPoints(Account& account, int points) {
    if (!isActivityRunning(LuckyPool) || about() != Heroes) return 0;
    // Without this, new points would be added to the remains of an earlier season and be wiped at
    // the next access.
    begin(account, poolBoard);
    for (const StoredName what : {poolBoard.points, poolBoard.score}) account[what] = account[what].toLong() + points;
    return points;
}

const StoredNamesRegistration luckRanksKeeps = {"limitSeason", "limitScore",  "limitLuck",  "limitPoints",
                                                "limitChests", "limitFreeAt", "poolSeason", "poolScore",
                                                "poolLuck",    "poolPoints",  "poolChests"};
const HandlerRegistration luckRanksAnswers = {{"activity.limitCard", limitHero},      {"activity.LimitDraw", drawHero},
                                              {"activity.LimitChests", openChest},    {"activity.luckInfo", poolState},
                                              {"activity.luckGetItem", drawFromPool}, {"activity.luckRank", poolRanks}};
const DeadlineRegistration luckRanksEndings = {endingOf(heroBoard), endingOf(poolBoard)};
// Something waits if the free draw is due or a chest can be opened. The season is brought up to
// date first, or an old score could announce a chest that is no longer there.
const WaitingRule freeHero{LimitedHero, [](Account& account) {
                               if (!isFeatureOpen(account, Feature::LimitedHero)) return false;
                               begin(account, heroBoard);
                               return account["limitFreeAt"].toLong() <= nowSeconds() || !chestsFor(account).empty();
                           }};

/*
 * Runs two draw activities that share one ranking mechanism, with a DrawRanking telling the common
 * functions which stored values, NPC scores and rewards to use. A season is known by its first
 * day, which is stored beside the score. Old values are cleared lazily by resetOldSeason, so
 * handlers call it before they use luck, points or chests. Handlers and addLuckyPoolPoints raise
 * the score, and a deadline later turns the places into rewards for real players.
 */
#include <algorithm>

#include "standin/Calendar.h"
#include "standin/DeadlineRegistration.h"
#include "standin/DesignTables.h"
#include "standin/Draws.h"
#include "standin/Opponents.h"
#include "standin/RandomDraw.h"
#include "standin/Recruit.h"
#include "standin/RewardCentre.h"
#include "standin/Rewards.h"
#include "standin/Unlocks.h"

// Draws that lead up a ranking: the limited heroes and the lucky pool. The ranking is rewarded when the activity ends.
namespace {

using enum HubPageId;

// Dividing a season's first day by this numbers the seasons for seasonHeroes and presentTheme. The
// number rises by exactly one each time if seasons begin this many days apart.
constexpr long long periodDays = 14;
// The place of an account without points. It lies far behind place 50, the last one that wins a
// hero.
constexpr int unrankedPosition = 1000;

// The ranking of one draw activity.
struct DrawRanking {
    HubPageId activity;
    // The score counts only while the value under `seasonKey` is the first day of the season in
    // question.
    StoredName seasonKey, scoreKey;
    // Clears what else an account stores for one season.
    void (*resetOtherValues)(Account& account);
    // NPCs have a multiple of `npcScoreStep` as their score, and fewer than `npcScoreSteps` of them.
    int npcScoreSteps, npcScoreStep;
    // A reason of data_lingjiang_lingjiang.
    int reason;
    // An empty result means that nothing is put in the reward centre.
    std::vector<Json> (*rewardsFor)(Account& account, int place, long long season);
};

// An NPC's score is derived from its name and the season, so it needs no storage, stays the same
// from call to call and differs between seasons. With 30 steps of 10, a remainder of 17 gives 170
// points, and the highest score is 290.
long long scoreOf(const Account& one, const DrawRanking& ranking, long long season) {
    if (isNpc(one))
        return (long long)(std::hash<std::string>()(one.name + std::to_string(season)) %
                           std::size_t(ranking.npcScoreSteps)) *
               ranking.npcScoreStep;
    // Points of another season count as 0, so the ranking is right even for players whose old
    // values have not been cleared yet.
    return one[ranking.seasonKey].toLong() == season ? one[ranking.scoreKey].toLong() : 0;
}

// Account names, the best first. Accounts without points are left out.
std::vector<std::string> rankedAccounts(Account& account, const DrawRanking& ranking, long long season) {
    return rankedByPoints(account, [&](const Account& one) { return scoreOf(one, ranking, season); });
}

int positionOf(const std::vector<std::string>& ranked, const Account& account) {
    const auto own = std::ranges::find(ranked, account.name);
    // Places start at 1, so the first entry, with index 0, is place 1.
    return own == ranked.end() ? unrankedPosition : int(own - ranked.begin()) + 1;
}

// Clears luck, points and chests of an earlier season.
void resetOldSeason(Account& account, const DrawRanking& ranking) {
    const long long now = activitySeason(ranking.activity).firstDay, last = account[ranking.seasonKey].toLong();
    // Values of the running season are left alone, which lets every handler call this without
    // losing luck or points.
    if (last == now) return;
    account[ranking.seasonKey] = now;
    account[ranking.scoreKey] = 0;
    ranking.resetOtherValues(account);
}

// Moves the rewards to the reward centre when the activity ends.
void rewardRanking(Account& account, const DrawRanking& ranking) {
    const long long season = activitySeason(ranking.activity).firstDay;
    // Ranked once before the loop, so all rewards rest on the same order. NPCs take up places, but
    // the loop gives rewards to real players alone.
    const std::vector<std::string> ranked = rankedAccounts(account, ranking, season);
    for (Account* one : realPlayers(account)) {
        // Besides sparing players without points, this keeps heroRewards from handing out chests
        // of an earlier season, as it reads the stored score without looking at the season.
        if (scoreOf(*one, ranking, season) == 0) continue;
        const int place = positionOf(ranked, *one);
        const std::vector<Json> items = ranking.rewardsFor(*one, place, season);
        if (!items.empty()) addToRewardCentre(*one, ranking.reason, items, {place});
    }
}

// Both lambdas hold a reference to the ranking, so it must live as long as the deadline. Pass a
// constant of namespace scope, as is done below, not a temporary.
Deadline deadlineOf(const DrawRanking& ranking) {
    return {[&](Account&) { return endOfPeriodMs(ranking.activity); },
            [&](Account& account) { rewardRanking(account, ranking); }};
}

// Luck rises by 4 per draw and is full at 100, so the 25th draw after a reset brings the season's
// first hero. A minimum VIP level of 0 lets everyone draw.
constexpr int goldPerHero = 500, minHeroVip = 0, luckPerDraw = 4, fullLuck = 100, pointsPerDraw = 10;

// The three heroes of the season. They change each time.
std::vector<int> seasonHeroes(long long season) {
    // Collects the heroes with at least five stars in table order, which decides who comes when.
    std::vector<int> all;
    for (const Json& row : designTable("data_jiuguan_jiuguan").rows())
        if (designTable("data_card_card").find(row["cardid"])["star"][0].toInt() >= 5)
            all.push_back(row["cardid"].toInt());
    const std::size_t first = std::size_t(season / periodDays);
    // The first hero rotates among the first five, the other two move through the rest in pairs.
    // With 25 heroes, season number 1401 gives entries 1, 7 and 8, and 1402 gives 2, 9 and 10. The
    // table needs more than five such heroes, or the remainder would divide by zero, and at least
    // seven for the last two to differ.
    return {all[first % 5], all[5 + first * 2 % (all.size() - 5)], all[5 + (first * 2 + 1) % (all.size() - 5)]};
}

// The chests that can be opened, by number.
std::map<int, Json> openableChests(const Account& account) {
    std::map<int, Json> all;
    int number = 0;
    for (const Json& chest : activityGoals(LimitedHero)) {
        if (account["limitScore"].toInt() >= chest["goal"].toInt() && account["limitChests"][number].toInt() == 0)
            all[number] = chest;
        // Chests that are skipped count too, because the number is also the place in "limitChests"
        // and the index that the client sends.
        ++number;
    }
    return all;
}

// The rewards for a position, and the contents of chests that were not opened.
std::vector<Json> heroRewards(Account& account, int place, long long season) {
    // Place 1 wins the first two heroes, places 2 and 3 the last two, places 4 to 20 the third,
    // and places 21 to 50 a random one of quality 5. Players further back still get their unopened
    // chests.
    const std::vector<int> heroes = seasonHeroes(season);
    std::vector<int> won;
    if (place == 1) won = {heroes[0], heroes[1]};
    if (place == 2 || place == 3) won = {heroes[1], heroes[2]};
    if (place > 3 && place <= 20) won = {heroes[2]};
    if (place > 20 && place <= 50) won = {randomRecruitableHero(account, 5)};
    std::vector<Json> items;
    for (const int hero : won) items.push_back(Json::object({{"id", hero}, {"type", ItemKind::Hero}, {"num", 1}}));
    for (const auto& [number, chest] : openableChests(account))
        for (const Json& one : rewardCentreItemsFrom(chest, rewardColumns)) items.push_back(one);
    return items;
}

const DrawRanking heroRanking{.activity = LimitedHero,
                              .seasonKey = "limitSeason",
                              .scoreKey = "limitScore",
                              .resetOtherValues =
                                  [](Account& account) {
                                      account["limitLuck"] = 0;
                                      // One mark per chest; openChest sets it to 1.
                                      account["limitChests"] = Json::array({0, 0, 0, 0, 0});
                                  },
                              .npcScoreSteps = 30,
                              .npcScoreStep = pointsPerDraw,
                              .reason = 22,
                              .rewardsFor = heroRewards};

Json heroStateFields(Account& account) {
    // Has to come before luck, score and chests are read, or the reply would show those of an
    // earlier season.
    resetOldSeason(account, heroRanking);
    const long long season = activitySeason(LimitedHero).firstDay;
    const int luck = account["limitLuck"].toInt();
    const std::vector<std::string> ranked = rankedAccounts(account, heroRanking, season);
    std::vector<Json> first;
    // The list ends after 20 accounts, and its "runkid" starts at 0, whereas "player_rank" starts
    // at 1.
    for (std::size_t i = 0; i < std::min<std::size_t>(ranked.size(), 20); ++i) {
        const Account& one = account.accounts().account(ranked[i]);
        first.push_back(Json::object(
            {{"runkid", int(i)}, {"username", one["name"]}, {"score", scoreOf(one, heroRanking, season)}}));
    }
    // "rest_luck_num" is the number of draws until luck is full, rounded up: at 92 it is (100 - 92
    // + 3) / 4 = 2. Remaining times are in seconds, "actEndTime_inMS" is in milliseconds.
    return Json::object({{"act_rest_time", remainingMsOf(LimitedHero) / 1000},
                         {"actEndTime_inMS", activitySeason(LimitedHero).endsAtMs},
                         {"free_rest_time", std::max(0ll, account["limitFreeAt"].toLong() - nowSeconds())},
                         {"gold_cost", goldPerHero},
                         {"luck_num", luck},
                         {"max_luck_num", fullLuck},
                         {"rest_luck_num", (fullLuck - luck + luckPerDraw - 1) / luckPerDraw},
                         {"player_score", account["limitScore"]},
                         {"player_rank", positionOf(ranked, account)},
                         {"rlblist", first},
                         {"packgeState", account["limitChests"]}});
}

Json limitedHeroReply(Account& account) {
    const std::vector<int> heroes = seasonHeroes(activitySeason(LimitedHero).firstDay);
    std::vector<Json> needed, items;
    // Goals and contents are collected in one loop, so entry n of "scoreLimit" belongs to entry n
    // of "probItems".
    for (const Json& chest : activityGoals(LimitedHero)) {
        needed.push_back(chest["goal"]);
        items.push_back(rewardsFromRow(chest, rewardColumns));
    }
    // "reward1" to "reward3" repeat the heroes that heroRewards gives for the places up to 20.
    // Change both together, or the page promises something else than players get.
    const Json settings = Json::object({{"card1", heroes[0]},
                                        {"card2", heroes[1]},
                                        {"card3", heroes[2]},
                                        {"reward1", Json::array({heroes[0], heroes[1]})},
                                        {"reward2", Json::array({heroes[1], heroes[2]})},
                                        {"reward3", Json::array({heroes[2]})},
                                        {"reward4", Json::array({1})},
                                        {"scoreLimit", needed},
                                        {"probItems", items},
                                        {"vip", minHeroVip}});
    return heroStateFields(account).with({{"act_start_time", dateText(activitySeason(LimitedHero).beginsAtMs)},
                                          {"act_end_time", dateText(activitySeason(LimitedHero).endsAtMs)},
                                          {"lcb", settings}});
}

// Full luck makes sure that the first of the season's heroes comes, and is then used up.
Json drawHero(Account& account, const Json& parameters) {
    requireActivity(LimitedHero);
    resetOldSeason(account, heroRanking);
    if (parameters["isFree"].toInt() == 1) {
        if (account["limitFreeAt"].toLong() > nowSeconds()) throw RequestRefused{};
        // The next free draw comes at the start of the next day, not 24 hours later. The time is
        // stored in seconds, to be compared with nowSeconds.
        account["limitFreeAt"] = startOfDayMs(currentDay() + 1) / 1000;
    } else {
        if (account["vip"].toInt() < minHeroVip) throw RequestRefused{};
        account.pay("gold", goldPerHero);
    }
    struct Odds {
        int quality, weight;
    };
    // The weights add up to 100, so they can be read as percentages: 75 for quality 3, 22 for
    // quality 4 and 3 for quality 5.
    constexpr Odds odds[] = {{3, 75}, {4, 22}, {5, 3}};
    // Includes the present draw: stored luck of 96 becomes 100, and this draw already brings the
    // certain hero.
    const int luck = account["limitLuck"].toInt() + luckPerDraw;
    const int card = luck >= fullLuck ? seasonHeroes(activitySeason(LimitedHero).firstDay)[0]
                                      : randomRecruitableHero(account, drawWeighted(account, odds).quality);
    account["limitLuck"] = luck >= fullLuck ? 0 : luck;
    account["limitScore"] += pointsPerDraw;
    // After a draw with full luck the stored value is 0 again, but the reply overrides it with 100
    // so that the client sees the full bar.
    return heroStateFields(account).with({{"luck_num", std::min(luck, fullLuck)},
                                          {"get_score", pointsPerDraw},
                                          {"probItem", recruitHero(account, card)}});
}

Json openChest(Account& account, const Json& parameters) {
    resetOldSeason(account, heroRanking);
    // A request without an index becomes -1, which matches no chest.
    const int number = parameters["index"].toInt(-1);
    // Covers both conditions at once: a chest that is already open or whose goal is not reached is
    // missing from the map.
    const std::map<int, Json> waiting = openableChests(account);
    if (!waiting.contains(number)) throw RequestRefused{};
    const Json taken = account["limitChests"];
    // The list is copied, changed and stored as a whole.
    std::vector<Json> all(taken.begin(), taken.end());
    all[std::size_t(number)] = 1;
    account["limitChests"] = all;
    account.addRewards(rewardsFromRow(waiting.at(number), rewardColumns));
    return Json::object({{"0", ""}});
}

// The two lucky pools. Each has ten prizes in the order of its ring, the last two of which depend on the season.
enum PoolTheme { Heroes = 1, Pets };
struct LuckyPrizePool {
    int price;
    const char *commonDraw, *heroDraw, *petDraw;
};
// The client's actType 1 is the pool for 20, actType 2 the one for 150. The price is in points or
// gold, depending on the season's theme.
constexpr LuckyPrizePool pools[] = {{20, "luck", "luckOfHeroes", "luckOfPets"},
                                    {150, "greatLuck", "greatLuckOfHeroes", "greatLuckOfPets"}};

std::vector<Json> poolRewards(Account&, int place, long long) {
    return rewardCentreItemsFrom(designTable("data_lucky_jiangli_lucky_jiangli").find(place), rewardColumns);
}

// NPC scores are multiples of the cheaper pool's price, from 0 to 39 * 20 = 780.
const DrawRanking poolRanking{.activity = LuckyPool,
                              .seasonKey = "poolSeason",
                              .scoreKey = "poolScore",
                              .resetOtherValues = [](Account& account) { account["poolPoints"] = 0; },
                              .npcScoreSteps = 40,
                              .npcScoreStep = pools[0].price,
                              .reason = 23,
                              .rewardsFor = poolRewards};

// Seasons alternate. In one the pools have heroes and cost points that recruiting brings; in the other they have pets
// and cost gold.
PoolTheme presentTheme() {
    // Odd season numbers have heroes. A season that begins on day 16534 has number 1181 and is one
    // of heroes; the next, on day 16548, has number 1182 and is one of pets.
    return activitySeason(LuckyPool).firstDay / periodDays % 2 == 1 ? Heroes : Pets;
}

// Common prizes come first, then those of the theme. poolReply shows this order and drawFromPool
// answers with an index into it, so both must use this function.
std::vector<Json> prizesIn(const LuckyPrizePool& pool) {
    std::vector<Json> all = possibleRewards(pool.commonDraw);
    for (const Json& one : possibleRewards(presentTheme() == Heroes ? pool.heroDraw : pool.petDraw)) all.push_back(one);
    return all;
}

Json prizeRecord(const Json& lot) {
    return Json::object({{"id", lot["item"]}, {"type", lot["type"]}, {"num", lot["num"]}});
}

Json poolReply(Account& account) {
    constexpr int forPoints = 1, forGold = 2;
    resetOldSeason(account, poolRanking);
    std::vector<Json> rewards, costs;
    // The prizes of both pools go into one flat list, the cheaper pool first, while "cost" has one
    // entry per pool.
    for (const LuckyPrizePool& pool : pools) {
        costs.push_back(pool.price);
        for (const Json& one : prizesIn(pool)) rewards.push_back(prizeRecord(one));
    }
    const Season season = activitySeason(LuckyPool);
    return Json::object({{"0", ""},
                         {"rtnObj", Json::object({{"activityType", int(presentTheme())},
                                                  {"startTime", dateText(season.beginsAtMs)},
                                                  {"endTime", dateText(season.endsAtMs)},
                                                  {"endTimeMS", season.endsAtMs},
                                                  {"bonus", rewards},
                                                  {"point", account["poolPoints"]},
                                                  {"cost", costs},
                                                  {"costType", presentTheme() == Heroes ? forPoints : forGold}})}});
}

Json drawFromPool(Account& account, const Json& parameters) {
    requireActivity(LuckyPool);
    resetOldSeason(account, poolRanking);
    const int which = parameters["actType"].toInt() - 1;
    if (which < 0 || which >= int(std::size(pools))) throw RequestRefused{};
    const LuckyPrizePool& pool = pools[which];
    // Points already counted for the ranking when they were earned, so spending them leaves the
    // score alone. In a season of pets, the gold spent is the score.
    if (presentTheme() == Heroes) {
        account.pay("poolPoints", pool.price);
    } else {
        account.pay("gold", pool.price);
        account["poolScore"] += pool.price;
    }
    // The list needs a name of its own: drawWeighted returns a reference into it, and the reply
    // computes the prize's index from that address. The third prize is sent as 3.
    const std::vector<Json> lots = prizesIn(pool);
    const Json& one = drawWeighted(account, lots);
    account.addRewards(itemRecordFromRow(one));
    return Json::object({{"0", ""},
                         {"rtnObj", Json::object({{"index", (long long)(&one - lots.data()) + 1},
                                                  {"getItem", Json::array({prizeRecord(one)})},
                                                  {"point", account["poolPoints"]}})}});
}

Json poolRankingReply(Account& account) {
    resetOldSeason(account, poolRanking);
    const long long season = activitySeason(LuckyPool).firstDay;
    const std::vector<std::string> ranked = rankedAccounts(account, poolRanking, season);
    std::vector<Json> first;
    // At most 50 accounts are listed, but "rank" comes from the full ranking, so players further
    // back still see their place.
    for (std::size_t i = 0; i < std::min<std::size_t>(ranked.size(), 50); ++i) {
        const Account& one = account.accounts().account(ranked[i]);
        first.push_back(Json::object({{"name", one["name"]}, {"point", scoreOf(one, poolRanking, season)}}));
    }
    return Json::object(
        {{"0", ""},
         {"rtnObj",
          Json::object({{"ranks", first}, {"rank", positionOf(ranked, account)}, {"point", account["poolScore"]}})}});
}

}  // namespace

// Returns the points that were credited, which is 0 outside the activity and in a season of pets.
// They go both to the balance for draws and to the score, and drawing lowers the balance alone.
int addLuckyPoolPoints(Account& account, int points) {
    if (!isActivityRunning(LuckyPool) || presentTheme() != Heroes) return 0;
    resetOldSeason(account, poolRanking);
    account["poolPoints"] += points;
    account["poolScore"] += points;
    return points;
}

const StoredNamesRegistration rankedDrawsStoredNames = {
    "limitSeason", "limitScore", "limitLuck", "limitChests", "limitFreeAt", "poolSeason", "poolScore", "poolPoints",
};
const HandlerRegistration rankedDrawsHandlers = {
    {"activity.limitCard", limitedHeroReply}, {"activity.LimitDraw", drawHero},
    {"activity.LimitChests", openChest},      {"activity.luckInfo", poolReply},
    {"activity.luckGetItem", drawFromPool},   {"activity.luckRank", poolRankingReply}};
const DeadlineRegistration rankedDrawsDeadlines = {deadlineOf(heroRanking), deadlineOf(poolRanking)};
// True while a free draw is due or a chest can be opened. The reset comes first, as a score from
// an earlier season would otherwise make chests look open to the player.
const WaitingRule limitedHeroWaiting{LimitedHero, [](Account& account) {
                                         if (!isFeatureOpen(account, Feature::LimitedHero)) return false;
                                         resetOldSeason(account, heroRanking);
                                         return account["limitFreeAt"].toLong() <= nowSeconds() ||
                                                !openableChests(account).empty();
                                     }};

/*
 * Serves the requests of several daily draws: a request is checked, a free try or gold is taken,
 * prizes are picked by weight from design tables and given to the account, and the reply carries
 * the new counters. Tries are counted in values of the current day, while the treasures of the
 * maze are stored on the account and the catches of limited fish on an account shared by the
 * players. The guessing game works in two stages, because won rounds only earn the right to turn
 * cards. A deadline at the end of the day turns the cards that players left over.
 */
#include "standin/Draws.h"

#include <algorithm>

#include "data/OptionalColumnsRegistrar.h"
#include "standin/Calendar.h"
#include "standin/DeadlineRegistration.h"
#include "standin/DesignTables.h"
#include "standin/RandomDraw.h"
#include "standin/RewardCentre.h"
#include "standin/Rewards.h"
#include "standin/Unlocks.h"

// Draws that run for some days: the palace wheel, the underground maze, pets and fishing, and the swordsman who likes
// wine. On average their rewards are worth the price.
namespace {

using enum HubPageId;

// The refusal says how many draws are left.
void requireTries(long long left, int wanted) {
    // With 3 tries left, a request for 10 is refused with the number 3 in its text. With none
    // left, the general error is used instead.
    if (left <= 0) throw RequestRefused{ErrorCode::NoTriesLeftToday};
    if (left < wanted) throw RequestRefused{fmt::format("今日只剩{}次", left)};
}

// The prizes of the wheel. One in ten draws gives twice as much.
std::vector<Json> wheelPrizes() {
    return possibleRewards("wheel");
}
constexpr int goldPerTurn = 50, freeTurns = 1, maxTurnsPerDay = 200, creditsPerTurn = 10;

Json wheelStateFields(const Account& account) {
    // Only paid turns are counted in wheelTurns, so surTimes is still 200 after the free turn.
    const int used = account.todaysValue("wheelFree").toInt();
    return Json::object({{"credit", account["credits"].toLong()},
                         {"surTimes", maxTurnsPerDay - account.todaysValue("wheelTurns").toInt()},
                         {"freeTimes", std::max(0, freeTurns - used)},
                         {"countDown", remainingMsOf(PalaceWheel)},
                         {"startT", activitySeason(PalaceWheel).beginsAtMs},
                         {"endT", lastShownMs(PalaceWheel)}});
}

Json wheelReply(const Account& account) {
    // Ids start at 1 and follow the order of the table, the same numbering as the position that
    // turnWheel returns.
    std::vector<Json> all;
    for (const Json& slot : wheelPrizes())
        all.push_back(Json::object({{"id", all.size() + 1}, {"itemDisplay", slot["item"]}}));
    const Json activity = Json::object({{"type", 3},
                                        {"price", goldPerTurn},
                                        {"sepcialPos", Json::array({10})},
                                        {"sepcialPosGoods", Json::array({0, 0, 0, 0, 0, 0, 0, 0, 0, 1})}});
    return Json::object(
        {{"activeData", activity}, {"roleDataState", wheelStateFields(account)}, {"rouletteState", all}});
}

Json wheelPrizePreview(Account&, const Json& parameters) {
    // The clamp turns ids 1 to 10 into indexes 0 to 9 and moves other ids to the nearest end, so
    // the table needs at least ten rows for the wheel.
    const Json slot = wheelPrizes()[std::size_t(std::clamp(parameters["id"].toInt(), 1, 10) - 1)];
    // The two entries are the plain prize and the doubled one.
    return Json::object({{"itemType", Json::array({slot["type"], slot["type"]})},
                         {"itemId", Json::array({slot["item"], slot["item"]})},
                         {"itemCnt", Json::array({slot["num"], slot["num"].toLong() * 2})}});
}

Json turnWheel(Account& account, const Json& parameters) {
    requireActivity(PalaceWheel);
    const int turns = parameters["num"].toInt();
    if (turns != 1 && turns != 10) throw RequestRefused{};
    const int used = account.todaysValue("wheelFree").toInt(), count = account.todaysValue("wheelTurns").toInt();
    // Only a single turn can be free. Ten turns are paid in full even if the free turn is still
    // there, and they leave it untouched.
    if (turns == 1 && used < freeTurns) {
        account.todaysValue("wheelFree") = used + 1;
    } else {
        // The check comes before the payment, so a refused request costs no gold. Ten turns need
        // ten tries left and cost 50 * 10 = 500 gold.
        requireTries(maxTurnsPerDay - count, turns);
        account.pay("gold", goldPerTurn * turns);
        account.todaysValue("wheelTurns") = count + turns;
    }
    // Free turns earn credits too: 10 for a single turn, 100 for ten.
    account["credits"] += creditsPerTurn * turns;

    const std::vector<Json> all = wheelPrizes();
    std::vector<Json> won;
    long position = 1;
    for (int i = 0; i < turns; ++i) {
        const Json& slot = drawWeighted(account, all);
        // The drawn slot is a reference into `all`, so the difference of the pointers is its
        // index. Drawing from a temporary copy would break this. After ten turns the position is
        // that of the last one.
        position = &slot - all.data() + 1;
        won.push_back(itemRecordFromRow(slot, drawRandomBelow(account, 10) == 0 ? 2 : 1));
    }
    account.addRewards(won);
    return wheelStateFields(account).with(
        {{"checkBag", Json::array({})}, {"position", position}, {"itemAry", rewardCentreItems(won)}});
}

// The possible treasures and their weights stand in a pool of data_daojuku_daojuku, which the page shows.
const OptionalColumnsRegistrar optionalPoolColumns{"data_daojuku_daojuku", {"arr_weight"}};
constexpr int mazePoolId = 99;
// The pool keeps its weights in a column of their own, apart from the items. This gives
// drawWeighted elements with a weight, and the place of the drawn element is then the index into
// the other columns.
struct WeightedChoice {
    int weight;
};
constexpr int goldPerDig = 30, goldPerRefill = 20, maxDigsPerDay = 24, freeDigs = 1, slotCount = 8;

// The treasures of today by slot.
Json mazeTreasures(Account& account) {
    // The flag belongs to the day, but the treasures themselves do not. Without the flag, the
    // stored maze is from an earlier day or was given up by a refill, and a new one is drawn here.
    if (!account.todaysValue("mazeHidden").toBool()) {
        const Json pool = designTable("data_daojuku_daojuku").find(mazePoolId);
        std::vector<WeightedChoice> treasures;
        for (const Json& weight : pool["arr_weight"]) treasures.push_back({weight.toInt()});
        std::vector<Json::Entry> all;
        // Each slot is drawn from the whole pool, so the same treasure can lie in several slots.
        for (int slot = 1; slot <= slotCount; ++slot) {
            const auto which = &drawWeighted(account, treasures) - treasures.data();
            all.emplace_back(std::to_string(slot), itemRecord(pool["arr_type"][which], pool["arr_item"][which],
                                                              pool["arr_num"][which].toLong()));
        }
        // The list of dug slots must be emptied together with the new treasures, or slots dug in
        // the former maze would count as open in this one.
        account["maze"] = Json::object(all);
        account["mazeDug"] = Json::array({});
        account.todaysValue("mazeHidden") = 1;
    }
    return account["maze"];
}

std::vector<Json::Entry> mazeStateFields(const Account& account) {
    // The price for all slots is a tenth lower and follows the number of closed ones: 8 slots cost
    // 30 * 8 * 9 / 10 = 216 gold, 5 slots cost 135. digMaze charges by the same formula, so both
    // must change together.
    const int left = slotCount - int(account["mazeDug"].listSize());
    return {{"surGoldTimes", maxDigsPerDay - account.todaysValue("mazeDigs").toInt()},
            {"freeTimes", std::max(0, freeDigs - account.todaysValue("mazeFree").toInt())},
            {"digOneGold", goldPerDig},
            {"digAllGold", goldPerDig * left * 9 / 10},
            {"remainFreeDigTime", 0}};
}

Json mazeReply(Account& account) {
    const Json all = mazeTreasures(account);
    return Json::object({{"nowTime", remainingMsOf(Maze)},
                         {"refreshCost", goldPerRefill},
                         {"treasuryMap", all},
                         {"hasGetAry", account["mazeDug"]},
                         {"remainReFreshTime", 0},
                         {"startT", activitySeason(Maze).beginsAtMs},
                         {"endT", lastShownMs(Maze)},
                         {"libId", mazePoolId}})
        .with(mazeStateFields(account));
}

Json refillMaze(Account& account) {
    requireActivity(Maze);
    // The day has changed since the client opened the page, or the maze was never opened today.
    // The client is told so and nothing is charged.
    if (!account.todaysValue("mazeHidden").toBool()) return Json::object({{"isOtherDay", 1}});
    // A refill is refused only when neither a paid nor a free dig is left, since nobody could dig
    // in the new maze.
    if (account.todaysValue("mazeDigs").toInt() >= maxDigsPerDay && account.todaysValue("mazeFree").toInt() >= freeDigs)
        throw RequestRefused{ErrorCode::NoTriesLeftToday};
    account.pay("gold", goldPerRefill);
    // Clearing the flag makes mazeTreasures draw eight new treasures and close all slots. The digs
    // used today stay counted.
    account.todaysValue("mazeHidden") = 0;
    const Json all = mazeTreasures(account);
    return Json::object({{"isOtherDay", 0}, {"treasuryMap", all}, {"remainReFreshTime", 0}})
        .with(mazeStateFields(account));
}

Json digMaze(Account& account, const Json& parameters) {
    requireActivity(Maze);
    if (!account.todaysValue("mazeHidden").toBool()) return Json::object({{"isOtherDay", 1}});
    const bool all = parameters["type"].toInt() == 2;
    // Slots are numbered from 1 to 8, like the keys of the stored treasures.
    std::vector<int> closed;
    for (int slot = 1; slot <= slotCount; ++slot)
        if (!isAmong(account["mazeDug"], slot)) closed.push_back(slot);
    // Digging all slots at once needs a VIP level above 0.
    if (closed.empty() || (all && account["vip"].toInt() == 0)) throw RequestRefused{};
    // The free dig serves only a single slot. It is not used up by digging all, and it does not
    // count in mazeDigs.
    if (!all && account.todaysValue("mazeFree").toInt() < freeDigs) {
        account.todaysValue("mazeFree") += 1;
    } else {
        // Digging all uses one try for each closed slot: with 6 closed it takes 6 of the 24 daily
        // tries and costs 30 * 6 * 9 / 10 = 162 gold.
        const int digs = all ? int(closed.size()) : 1;
        requireTries(maxDigsPerDay - account.todaysValue("mazeDigs").toInt(), digs);
        account.pay("gold", all ? goldPerDig * digs * 9 / 10 : goldPerDig);
        account.todaysValue("mazeDigs") += digs;
    }
    // The player does not choose the slot of a single dig; one of the closed slots is picked at
    // random.
    if (!all) closed = {closed[std::size_t(drawRandomBelow(account, int(closed.size())))]};
    std::vector<Json::Entry> found;
    std::vector<Json> won;
    for (const int slot : closed) {
        won.push_back(account["maze"][std::to_string(slot)]);
        found.emplace_back(std::to_string(slot), won.back());
        // From now on the slot counts as open, which also lowers the price for all in the reply
        // below.
        account["mazeDug"].append(slot);
    }
    account.addRewards(won);
    return Json::object({{"isOtherDay", 0}, {"checkBag", Json::array({})}, {"treasuryMap", Json::object(found)}})
        .with(mazeStateFields(account));
}

constexpr int petPoolId = 100;
constexpr int goldPerPet = 1000, goldForTenPets = 8888, freePets = 1;

Json petDrawReply(const Account& account) {
    return Json::object({{"lastTimes", std::max(0, freePets - account.todaysValue("petsFree").toInt())},
                         {"goldCost1", goldPerPet},
                         {"goldCost10", goldForTenPets},
                         {"startTime", activitySeason(PetDraw).beginsAtMs},
                         {"endTime", lastShownMs(PetDraw)}});
}

// One third of the draws gives pets, the others items that pets need.
Json drawPets(Account& account, const Json& parameters) {
    requireActivity(PetDraw);
    const int draws = parameters["n"].toInt();
    if (draws != 1 && draws != 10) throw RequestRefused{};
    // Assigning to this stored value changes the account itself, so the reply below reads the new
    // count.
    Account::StoredValue used = account.todaysValue("petsFree");
    if (draws == 1 && used.toInt() < freePets)
        used = used.toInt() + 1;
    else
        account.pay("gold", draws == 1 ? goldPerPet : goldForTenPets);
    const Json row = designTable("data_daojuku_daojuku").find(petPoolId);
    // These are indexes into the parallel columns of the pool, split by kind. The pool needs
    // entries of both kinds, since a draw from an empty list would have nothing to pick.
    std::vector<int> pets, others;
    for (int i = 0; i < int(row["arr_item"].listSize()); ++i)
        (row["arr_type"][i].toInt() == int(ItemKind::Pet) ? pets : others).push_back(i);
    std::vector<Json> won;
    for (int i = 0; i < draws; ++i) {
        // The last of ten draws is a pet whatever the random number says, so ten draws give at
        // least one. The number is still taken first, which keeps the sequence of random numbers
        // the same length.
        const bool pet = drawRandomBelow(account, 3) == 0 || (draws == 10 && i == 9);
        const std::vector<int>& from = pet ? pets : others;
        const int at = from[std::size_t(drawRandomBelow(account, int(from.size())))];
        won.push_back(itemRecord(row["arr_type"][at], row["arr_item"][at], row["arr_num"][at].toLong(1)));
    }
    account.addRewards(won);
    return Json::object({{"lastMoney", account["gold"]},
                         {"lastFreeTimes", std::max(0, freePets - account.todaysValue("petsFree").toInt())},
                         {"list", won},
                         {"addLuckValue", 0}});
}

// The best fish are limited by `stock` for all players together.
const OptionalColumnsRegistrar optionalDrawColumns{"data_lots", {"pool", "stock"}};
std::vector<Json> possibleCatches() {
    return possibleRewards("lake");
}
constexpr int goldPerCast = 50;

// The stock is full again in each season.
void restockBestPrizes(Account& account) {
    // The shared account remembers the first day of the season its catches belong to. A different
    // first day means a new season, and all counts start from nothing. This has to run before the
    // counts are read, as fishingReply and castLine do.
    Account& shared = account.accounts().shared();
    if (shared["fishSeason"].toLong() == activitySeason(Fishing).firstDay) return;
    shared["fishSeason"] = activitySeason(Fishing).firstDay;
    shared["fished"] = Json::object({});
}

Json remainingBestPrizes(const Account& account) {
    // Catches are kept as a map from item to number. With a stock of 5 and 2 caught, residueNum is
    // 3. Rows without a stock are unlimited and are left out.
    const Json caught = account.accounts().shared()["fished"];
    std::vector<Json> all;
    for (const Json& one : possibleCatches())
        if (const int stock = one["stock"].toInt(); stock > 0)
            all.push_back(Json::object({{"id", one["item"]},
                                        {"type", one["type"]},
                                        {"num", stock},
                                        {"residueNum", stock - caught[one["item"].toString()].toInt()},
                                        {"poolId", one["pool"]}}));
    return all;
}

Json fishingReply(Account& account) {
    restockBestPrizes(account);
    // Here the end of the activity is sent in seconds, unlike the milliseconds in the replies of
    // the other draws.
    return Json::object({{"0", ""},
                         {"rtnObj", Json::object({{"drawConsumeGoldNum", Json::object({{"1", goldPerCast}})},
                                                  {"activityEndTime", activitySeason(Fishing).endsAtMs / 1000},
                                                  {"bestItem", remainingBestPrizes(account)}})}});
}

Json castLine(Account& account, const Json& parameters) {
    requireActivity(Fishing);
    const int casts = parameters["t"].toInt();
    if (casts != 1 && casts != 10) throw RequestRefused{};
    account.pay("gold", goldPerCast * casts);
    restockBestPrizes(account);
    Account& shared = account.accounts().shared();
    const std::vector<Json> all = possibleCatches();
    std::vector<Json> caught, pools;
    for (int i = 0; i < casts; ++i) {
        Json one = drawWeighted(account, all);
        const std::string key = one["item"].toString();
        // The count is read again for each cast, because an earlier cast of the same request may
        // have taken the last fish.
        const int stock = one["stock"].toInt(), taken = shared["fished"][key].toInt();
        // Once the stock is used up, the first row of the lake replaces the fish and nothing is
        // counted. With a stock of 5, the sixth draw of that fish gives the first row.
        if (stock > 0 && taken >= stock)
            one = all[0];
        else if (stock > 0)
            shared["fished"] = shared["fished"].with({{key, taken + 1}});
        caught.push_back(itemRecordFromRow(one));
        // This is the pool of the fish that was given, which is the replacement's pool if the
        // drawn one was out of stock.
        pools.push_back(one["pool"]);
    }
    account.addRewards(caught);
    return Json::object({{"0", ""},
                         {"rtnObj", Json::object({{"gold", account["gold"]},
                                                  {"items", remainingBestPrizes(account)},
                                                  {"rewardItem", caught},
                                                  {"poolId", pools}})}});
}

constexpr int goldPerWine = 20, cardCount = 3;

int remainingRounds(const Account& account) {
    // Each wine bought adds one round: a limit of 5 with 2 wines and 6 rounds played leaves 1.
    return vipLimit(account, "guesses") + account.todaysValue("wine").toInt() - account.todaysValue("guesses").toInt();
}
int remainingFlips(const Account& account) {
    // Each won round gives one card to turn. `decks` counts only the full sets already cleared
    // away, and the cards of the present set are counted on their own. 5 wins, 1 cleared set and 1
    // turned card leave 5 - 3 - 1 = 1.
    const int turned = int(account.todaysValue("cards").entries().size());
    return account.todaysValue("guessesWon").toInt() - cardCount * account.todaysValue("decks").toInt() - turned;
}

// The cards that were turned today. Once all are turned, new ones are dealt if the player may turn more.
Json turnedCards(Account& account) {
    const Json cards = account.todaysValue("cards");
    // A full set stays visible as long as no more cards may be turned. Before the first card of
    // the day nothing is stored, which is answered with an empty object.
    if (int(cards.entries().size()) < cardCount || remainingFlips(account) <= 0)
        return cards.isObject() ? cards : Json::object({});
    // Both writes belong together. One more set counts three cards and clearing the present one
    // takes three away, so the number of remaining flips does not change: 4 - 0 - 3 and 4 - 3 - 0
    // are both 1.
    account.todaysValue("decks") += 1;
    account.todaysValue("cards") = Json::object({});
    return Json::object({});
}

// The price rises with each purchase.
int wineCost(const Account& account) {
    return goldPerWine * (1 + account.todaysValue("wine").toInt());
}

Json roundsReply(Account& account) {
    const Json cards = turnedCards(account);
    return Json::object({{"guessCount", remainingRounds(account)},
                         {"chooseCount", remainingFlips(account)},
                         {"buyGold", wineCost(account)},
                         {"itemList", giftRewards("cardsOfGuessing")},
                         {"choosePosList", cards},
                         {"endTime", startOfDayMs(currentDay() + 1) - nowMs()}});
}

Json playRound(Account& account) {
    requireTries(remainingRounds(account), 1);
    account.todaysValue("guesses") += 1;
    // Of the numbers 0 to 4 three win, a chance of 60 percent. The result is kept as 1 or 0, so it
    // can be added to the count of wins directly.
    const int won = drawRandomBelow(account, 5) < 3;
    account.todaysValue("guessesWon") += won;
    return Json::object(
        {{"win", won}, {"guessCount", remainingRounds(account)}, {"chooseCount", remainingFlips(account)}});
}

// Turns a card and returns its reward's index.
int turnHiddenCard(Account& account, int place) {
    // The caller must have checked that a flip remains. Otherwise a full set would stay in place
    // here and leave no hidden reward to draw from.
    const Json before = turnedCards(account);
    std::vector<int> hidden = {0, 1, 2};
    // Each reward appears once in a set. If the turned cards gave rewards 2 and 0, only 1 is left
    // for the last card, whichever place is chosen.
    for (const auto& [card, which] : before.entries()) std::erase(hidden, which.toInt());
    const int which = hidden[std::size_t(drawRandomBelow(account, int(hidden.size())))];
    account.todaysValue("cards") = before.with({{std::to_string(place), which}});
    return which;
}

Json turnCard(Account& account, const Json& parameters) {
    const int place = parameters["pos"].toInt(-1);
    // A missing place becomes -1 and is refused. The remaining flips are checked first.
    // turnedCards may then deal a new set, in which a place of the former set can be turned again.
    if (remainingFlips(account) <= 0 || turnedCards(account).has(std::to_string(place)) || place < 0 ||
        place >= cardCount)
        throw RequestRefused{};
    const int which = turnHiddenCard(account, place);
    const Json item = giftRewards("cardsOfGuessing")[std::size_t(which)];
    account.addRewards(item);
    return Json::object({{"chooseCnt", remainingFlips(account)}, {"item", item}, {"index", which}});
}

// At midnight, rewards for cards that the player may still turn move to the reward centre.
void setCardsAside(Account& account) {
    constexpr int reason = 27;
    for (Account* one : realPlayers(account)) {
        std::vector<Json> won;
        // The places are tried round and round, and those already turned are skipped. Each turned
        // card lowers the remaining flips by one, and a full set is replaced as long as flips
        // remain, so the loop ends.
        for (int place = 0; remainingFlips(*one) > 0; place = (place + 1) % cardCount)
            if (!turnedCards(*one).has(std::to_string(place)))
                won.push_back(giftRewards("cardsOfGuessing")[std::size_t(turnHiddenCard(*one, place))]);
        if (!won.empty()) addToRewardCentre(*one, reason, rewardCentreItems(won));
    }
}

Json offerWine(Account& account) {
    // Wine can be bought only when no round is left, so at most one extra round waits at a time.
    if (remainingRounds(account) > 0) throw RequestRefused{};
    account.pay("gold", wineCost(account));
    account.todaysValue("wine") += 1;
    // The price is worked out after the purchase was counted, so `spend` is the price of the next
    // wine: the first costs 20, and the reply says 40.
    return Json::object({{"gold", account["gold"]}, {"spend", wineCost(account)}});
}

}  // namespace

std::vector<Json> possibleRewards(const std::string& draw) {
    // The rows keep the order of the table. The positions of the wheel and the replacement fish,
    // which is the first row, depend on it.
    std::vector<Json> all;
    for (const Json& row : designTable("data_lots").rows())
        if (row["draw"].toString() == draw) all.push_back(row);
    return all;
}

// Names of the values stored by the draws, on the player's account and, for fishing, on the shared
// one.
const StoredNamesRegistration drawsStoredNames = {"wheelFree", "wheelTurns", "maze",     "mazeDigs", "mazeDug",
                                                  "mazeFree",  "mazeHidden", "petsFree", "fished",   "fishSeason",
                                                  "guesses",   "guessesWon", "wine",     "cards",    "decks"};
const HandlerRegistration drawsHandlers = {
    {"activity.rouletteEnter", wheelReply},    {"activity.roulettePreview", wheelPrizePreview},
    {"activity.rouletteOp", turnWheel},        {"activity.mazeEnter", mazeReply},
    {"activity.mazeRefresh", refillMaze},      {"activity.mazeDig", digMaze},
    {"activity.petchoukatimes", petDrawReply}, {"activity.petchouka", drawPets},
    {"activity.fishing", fishingReply},        {"activity.dofishing", castLine},
    {"activity.guessinfo", roundsReply},       {"activity.guessing", playRound},
    {"activity.guesschoose", turnCard},        {"activity.guessbuy", offerWine}};
// The first function says when the work is due, the second does it for the players.
const DeadlineRegistration drawsDeadlines = {{[](Account&) { return endOfPeriodMs(EveryDay); }, setCardsAside}};
// These rules tell whether something waits for the player. For the first three it is a free try in
// a feature that is already open; for the guessing game, a round to play or a card to turn.
const WaitingRule wheelWaiting{PalaceWheel,
                               [](Account&account) {
                                   return isFeatureOpen(account, Feature::PalaceWheel) &&
                                          account.todaysValue("wheelFree").toInt() < freeTurns;
                               }},
    mazeWaiting{Maze,
                [](Account&account) {
                    return isFeatureOpen(account, Feature::Maze) && account.todaysValue("mazeFree").toInt() < freeDigs;
                }},
    petDrawWaiting{PetDraw,
                   [](Account&account) {
                       return isFeatureOpen(account, Feature::PetDraw) &&
                              account.todaysValue("petsFree").toInt() < freePets;
                   }},
    rockPaperScissorsWaiting{
        RockPaperScissors, [](Account&account) { return remainingRounds(account) > 0 || remainingFlips(account) > 0; }};

/*
 * Keeps a shared ladder of account names and lets players fight for places on it. Requests that
 * need the ladder get it from updatedLadder(), which adds new accounts and catches up on missed
 * nights before anybody's position is read. Positions count from 1, while indexes into the ladder
 * count from 0. A won fight against somebody higher swaps two names and stores the ladder. A daily
 * deadline pays all positions from one state of the ladder. The shops are separate from it and
 * only count purchases per offer and period.
 */
#include <fmt/chrono.h>

#include <algorithm>

#include "data/Price.h"
#include "standin/DeadlineRegistration.h"
#include "standin/DesignTables.h"
#include "standin/Opponents.h"
#include "standin/RewardCentre.h"
#include "standin/Rewards.h"
#include "standin/Social.h"
#include "standin/Unlocks.h"

// The arena: a ladder on which a player who defeats somebody above takes over that position. NPCs fight for positions
// every night. Each evening the positions are rewarded, and no fights are possible for some minutes. The shops of
// arena, tower, cross-server contest and guild battle sell items for what such contests bring.
namespace {

// The step between opponents above is a tenth of the own position, but at least 1. From position
// 85 the step is 8, so 29, 37, 45 and so on up to 77 are shown, then 85 itself and 86 to 88.
constexpr int energyPerFight = 2, smallestStepDivisor = 10, shownAbove = 7, shownBelow = 3, shownRankCount = 50;
constexpr int rewardHour = 22, rewardSeconds = 300;
constexpr long long goldPerPosition = 2;
constexpr const char* shopTable = "data_shop_jingjichang_shop_jingjichang";
// By the number of the shop.
constexpr StoredName currencies[] = {"gold", "prestige", "trialStones", "fame", "exploits"};
// Sent as field 6 of the answer to a fight: 1 for a fight that took place, 2 for an outdated list,
// 3 during the payout.
enum FightStatus { Fights = 1, RanksChanged, Paying };

// The number of seconds until the positions are rewarded, or a negative number while that happens.
long long secondsUntilRewards() {
    const long long left = rewardHour * 3600 - secondOfDay();
    // At 21:59 the result is 60. At 22:00:00 it is -1 and at 22:04:59 it is -300; the extra - 1
    // keeps 0 from appearing, so the sign alone tells the phases apart. From 22:05 on, it counts
    // to the next evening.
    return left > 0 ? left : left > -rewardSeconds ? left - 1 : left + secondsPerDay;
}

// Writes a letter to a player who was attacked. NPCs get none.
void notifyDefender(Account& defender, const Account& challenger, bool won, std::size_t place) {
    enum { Repelled = 1, FellTo, Lost };
    if (isNpc(defender) || !isFeatureOpen(defender, Feature::Arena)) return;
    std::vector<Json> values = {playerLetterValue(challenger)};
    if (won && place > 0) values.emplace_back(std::to_string(place));
    // The place is the defender's new position, or 0 if the defender keeps the old one. Only a
    // lost position is named in the letter.
    sendLetter(defender, LetterKind::Battle, !won ? Repelled : place > 0 ? FellTo : Lost, values);
}

// NPCs attack others slightly above them. Their luck follows from the date, so that every run gives the same result.
void simulateNight(Account& account, std::vector<std::string>& all, long long night) {
    // A night may be computed days later, so the clock is set to the morning after it. The object
    // must live until the loop ends, because letters are sent inside.
    const ClockSetBack morning(startOfDayMs(night + 1));
    const auto power = [&](std::size_t place) { return account.accounts().account(all[place])["attack"].toLong(); };
    // Goes from the bottom up, so a winner can attack again when the loop reaches its new place,
    // while the loser gets no further turn. The ladder must not be empty, since size() - 1 is
    // unsigned.
    for (std::size_t i = all.size() - 1; i > 0; --i) {
        // The target is 1 to 3 places higher; the minimum keeps it from passing the top at index
        // 0.
        const std::size_t above = i - std::min(i, 1 + (i + std::size_t(night)) % 3);
        // Luck is a percentage from 80 to 120. For i = 10 and night 20000 it is 102, so an attack
        // of 1000 counts as 1020 and beats 1019 but not 1020.
        const long long luck = 80 + (long long)(i * 7919 + std::size_t(night) * 104729) % 41;
        if (!isNpc(account.accounts().account(all[i])) || power(i) * luck / 100 <= power(above)) continue;
        // Must precede the swap, while the indexes still name defender and attacker. The defender
        // falls to index i, which is position i + 1.
        notifyDefender(account.accounts().account(all[above]), account.accounts().account(all[i]), true, i + 1);
        std::swap(all[i], all[above]);
    }
}

std::vector<std::string> updatedLadder(Account& account) {
    std::vector<std::string> all;
    for (const Json& name : account.accounts().shared()["ladder"]) all.push_back(name.toString());
    const std::size_t before = all.size();
    // Two passes keep the groups apart: first missing accounts that are not marked as new, then
    // the new ones, each in the order given by accountsByPower().
    for (const bool isNew : {false, true})  // New accounts begin below all others.
        for (const std::string& name : accountsByPower(account))
            if (account.accounts().account(name)["new"].toBool() == isNew && std::ranges::find(all, name) == all.end())
                all.push_back(name);
    constexpr long long mostNights = 7;
    Account::StoredValue seen = account.accounts().shared()["ladderDay"];
    // Has to be determined before seen is overwritten below, because seen stands for the stored
    // value. Without a stored day, today is assumed and no night is simulated.
    const bool isNewDay = seen.toLong(currentDay()) < currentDay();
    // If the ladder was last seen on day 100 and today is 103, nights 100, 101 and 102 are played.
    // After a longer break only the last seven are.
    for (long long day = std::max(seen.toLong(currentDay()), currentDay() - mostNights); day < currentDay(); ++day)
        simulateNight(account, all, day);
    seen = currentDay();
    if (all.size() > before || isNewDay) account.accounts().shared()["ladder"] = all;
    return all;
}

int positionOf(const std::vector<std::string>& all, const Account& account) {
    // A name that is not on the ladder would get the position after the last one.
    return int(std::ranges::find(all, account.name) - all.begin()) + 1;
}

int bestPosition(const Account& account, int place) {
    // Smaller is better. Without a stored best, the current place counts as the best.
    return std::min(place, account["arenaBest"].toInt(place));
}

long long silverFor(int place) {
    // Position 1 gets 29500, and each further one 500 less, until 2000 is reached at position 56.
    return std::max(2000, 30000 - place * 500);
}
long long prestigeFor(int place) {
    // Position 1 gets 314, and each further one 6 less, until 20 is reached at position 50.
    return std::max(20, 320 - place * 6);
}

Json opponentRecord(const Account& one, int place) {
    const Json player = opponentReply(one);
    return player.with({{"rank", place},
                        {"attrack", player["attack"]},
                        {"card", player["cards"]},
                        {"getSilver", silverFor(place)},
                        {"getPopual", prestigeFor(place)},
                        {"vip", one["vip"].toInt()}});
}

// Lists opponents above the player at growing distances, the player, and a few below.
Json listOpponents(Account& account) {
    const std::vector<std::string> all = updatedLadder(account);
    const int own = positionOf(all, account), step = std::max(1, own / smallestStepDivisor);
    std::vector<Json> shown;
    for (int i = -shownAbove; i <= shownBelow; ++i)
        if (const int place = own + (i < 0 ? i * step : i); place >= 1 && place <= int(all.size()))
            shown.push_back(opponentRecord(account.accounts().account(all[std::size_t(place) - 1]), place));
    const long long left = secondsUntilRewards();
    // Viewing the list also records the position, so the best is known even before the first
    // fight.
    account["arenaBest"] = bestPosition(account, own);
    return Json::object({{"0", ""},
                         {"1", shown},
                         {"2", own},
                         {"3", account["prestige"].toLong()},
                         {"4", left > 0 ? left : left + rewardSeconds},
                         {"5", left > 0 ? 1 : 2},
                         {"6", bestPosition(account, own)}});
}

Json listRanking(Account& account) {
    std::vector<Json> shown;
    for (const std::string& name : updatedLadder(account))
        if (int(shown.size()) < shownRankCount)
            shown.push_back(opponentRecord(account.accounts().account(name), int(shown.size()) + 1));
    return Json::object({{"0", ""}, {"1", shown}});
}

// Returns null if there is no opponent at this position whom the player may attack.
Account* opponentAt(Account& account, const std::vector<std::string>& all, int place) {
    const int own = positionOf(all, account), step = std::max(1, own / smallestStepDivisor);
    // Any position within the shown span is accepted, not just the listed ones. From 85 that is 29
    // to 88, without 85 itself.
    const bool near = place >= own - shownAbove * step && place <= own + shownBelow;
    return near && place != own && place >= 1 && place <= int(all.size())
               ? &account.accounts().account(all[std::size_t(place) - 1])
               : nullptr;
}

long long silverForFight(const Account& account) {
    return 20 * account["level"].toLong();
}
std::vector<Json> cardRewards(const Account& account) {
    return {itemRecord(Currency::Silver, 5 * silverForFight(account)), itemRecord(ItemKind::Material, 4088, 3),
            itemRecord(ItemKind::Material, 4011, 2)};
}

Json checkOpponent(Account& account, const Json& parameters) {
    const Account* rival = opponentAt(account, updatedLadder(account), parameters["rank"].toInt());
    // The position must still be held by the account the player saw, since the ladder may have
    // changed after it was listed.
    return opponentCheckReply(account, rival && rival->name == accountWithoutServer(parameters["acc2"]),
                              cardRewards(account));
}

Json fightOpponent(Account& account, const Json& parameters) {
    if (secondsUntilRewards() < 0) return Json::object({{"0", ""}, {"6", Paying}});
    std::vector<std::string> all = updatedLadder(account);
    const int place = parameters["rank"].toInt(), own = positionOf(all, account), best = bestPosition(account, own);
    Account* rival = opponentAt(account, all, place);
    // This and the payout check come before the payment, so a fight that cannot take place costs
    // no energy.
    if (!rival) return Json::object({{"0", ""}, {"6", RanksChanged}});
    account.pay("resisVal", energyPerFight);
    account.recordDeed("arena", 1);

    const BattleOutcome fight = simulateDuel(account, *rival);
    // Defeating somebody lower brings rewards but leaves the ladder alone, as a swap would move
    // the winner down.
    const bool rises = fight.isWon && place < own;
    if (rises) {
        std::swap(all[std::size_t(own) - 1], all[std::size_t(place) - 1]);
        account.accounts().shared()["ladder"] = all;
    }
    notifyDefender(*rival, account, fight.isWon, rises ? std::size_t(own) : 0);
    const int now = rises ? place : own;
    // Gold is paid only for positions better than any before. With a best of 20, rising to 15
    // brings 5 * 2 = 10 gold; winning back 25 after a fall brings none.
    const long long gold = std::max(0, best - now) * goldPerPosition;
    account["arenaBest"] = std::min(best, now);
    account["gold"] += gold;

    const long long silver = silverForFight(account);
    std::vector<Json> cards;
    if (fight.isWon) cards = giveFirstCard(account, cardRewards(account), account["fights"].toLong());
    // A lost fight still brings a third of the silver and half of the prestige: at level 30, 200
    // instead of 600 silver and 10 instead of 20 prestige.
    const std::vector<Json> gains = {itemRecord(Currency::Silver, fight.isWon ? silver : silver / 3),
                                     itemRecord(Currency::Prestige, fight.isWon ? 20 : 10),
                                     contestExperience(account, energyPerFight)};
    account.addRewards(gains);
    const Json reply = contestBattleReply(fight, account, *rival, cards, gains);
    // upperRank is the number of positions gained: from 30 to 24 it is 6, and without a rise 0.
    const Json places = reply["5"].with({{"newRank", now}, {"upperRank", own - now}, {"gold", gold}});
    return reply.with({{"5", places}, {"6", Fights}});
}

// Identifies the day or week for which a purchase counts. It is empty if it counts for good.
std::string purchasePeriod(const Json& row) {
    const int period = row["type1"].toInt();
    // The prefix keeps a week number from being mistaken for a day number.
    return period == 2 ? std::to_string(currentDay()) : period == 3 ? fmt::format("w{}", currentWeek()) : "";
}

long long remainingPurchases(const Account& account, const Json& row) {
    const Json taken = account["exchanged"][row["id"].toString()];
    // A count from another period is ignored instead of being reset. With a limit of 5 and 3
    // bought today, 2 remain; tomorrow the stored day no longer matches and 5 remain.
    return row["num1"].toLong() - (taken["span"].toString() == purchasePeriod(row) ? taken["count"].toLong() : 0);
}

Json offerRecord(const Account& account, const Json& row) {
    return Json::object({{"id", row["id"]},
                         {"num1", remainingPurchases(account, row)},
                         {"had", account.itemCount(ItemKind(row["type"].toInt()), row["item"].toInt())}});
}

int shopNumber(const Json& parameters) {
    if (!parameters.has("shopType")) return 1;  // the arena's
    const int shop = parameters["shopType"].toInt();
    // Only 2 to 4 may be sent explicitly. Together with the default 1, the result is a valid index
    // into currencies and never selects gold.
    return shop > 1 && shop < int(std::size(currencies)) ? shop : throw RequestRefused{"没有这家商店"};
}

Json listOffers(const Account& account, const Json& parameters) {
    const int shop = shopNumber(parameters);
    std::vector<Json> all;
    for (const Json& row : designTable(shopTable).rows())
        if (row["shoptype"].toInt() == shop && (remainingPurchases(account, row) > 0 || row["type1"].toInt() != 1))
            all.push_back(offerRecord(account, row));
    return Json::object({{"0", ""}, {"1", all}, {"2", account[currencies[shop]].toLong()}});
}

Json buyOffer(Account& account, const Json& parameters) {
    const int shop = shopNumber(parameters);
    const Json row = designTable(shopTable).find(parameters["id"]);
    const long long number = parameters["num"].toLong();
    // Checks the shop too, so an offer cannot be bought with another shop's currency. A number
    // below 1 is refused because a negative one would turn the price into a gain.
    if (row["shoptype"].toInt() != shop || number < 1 || number > remainingPurchases(account, row))
        throw RequestRefused{"兑换次数不足"};
    if (account["level"].toInt() < row["level"].toInt()) throw RequestRefused{"等级不足"};
    const Json items = itemRecord(row["type"].toInt(), row["item"].toInt(), number * row["num"].toLong(1));
    account.pay(currencies[shop], number * row["price"].toLong());
    account.addRewards(items);
    const Json now = Json::object(
        {{"span", purchasePeriod(row)}, {"count", row["num1"].toLong() - remainingPurchases(account, row) + number}});
    // Replaces the record of this offer only, and before the reply is built, so that the reply
    // shows the reduced remainder.
    account["exchanged"] = account["exchanged"].with({{row["id"].toString(), now}});
    return Json::object({{"0", ""},
                         {"1", offerRecord(account, row)},
                         {"2", Json::array({})},
                         {"3", account[currencies[shop]].toLong()}});
}
// Registered together with buyOffer as its second form of reply. The bags take field 2, which is
// an empty list after an ordinary purchase.
Json fullBagsForOffers(const Json& bags) {
    return Json::object({{"0", ""}, {"2", bags}});
}

void rewardPositions(Account& account) {
    constexpr int reason = 1;
    std::vector<Account*> paid = realPlayers(account);
    std::erase_if(paid, [](Account* one) { return !isFeatureOpen(*one, Feature::Arena); });
    if (paid.empty()) return;
    // Fetched once for all players, so everybody is paid by the same order.
    const std::vector<std::string> all = updatedLadder(account);
    const std::tm date = fmt::localtime(std::time_t(nowSeconds()));
    for (Account* one : paid) {
        const int place = positionOf(all, *one);
        const std::vector<Json> rewards = {itemRecord(Currency::Silver, silverFor(place)),
                                           itemRecord(Currency::Prestige, prestigeFor(place))};
        // tm_mon counts months from 0, hence the + 1.
        addToRewardCentre(*one, reason, rewardCentreItems(rewards),
                          {place, fmt::format("{}月{}日", date.tm_mon + 1, date.tm_mday)});
    }
}

}  // namespace

// Gives other code the same current ladder. Like the requests above, it may play missed nights and
// store the result.
std::vector<std::string> arenaLadder(Account& account) {
    return updatedLadder(account);
}

const StoredNamesRegistration arenaStoredNames = {"exchanged", "ladder", "ladderDay", "arenaBest"};
const HandlerRegistration arenaHandlers = {
    {"arena.list", listOpponents}, {"arena.rlist", listRanking},  {"arena.check", checkOpponent},
    {"arena.dare", fightOpponent}, {"arena.excList", listOffers}, {"arena.exchange", {buyOffer, fullBagsForOffers}}};
// Uses the same hour as secondsUntilRewards(), so fights are closed from the moment the payout is
// due.
const DeadlineRegistration arenaDeadlines = {
    {[](Account&) { return nextWeekdayTimeMs(EveryDay, rewardHour); }, rewardPositions}};

/*
 * Runs the weekly contest: it picks opponents, counts tries, fights duels, keeps scores and sells
 * wares for honour. Scores and counters lie in the account and are renewed only when the player
 * asks for something, so a handler calls resetExpiredState before it reads them. The ranking is
 * built from all accounts and must allow for players whose score is still from an earlier week. A
 * deadline closes it at the same hour at which requireContest begins to refuse fights.
 */
#include <algorithm>
#include <set>

#include "data/BagItem.h"
#include "data/Price.h"
#include "standin/DeadlineRegistration.h"
#include "standin/DesignTables.h"
#include "standin/Opponents.h"
#include "standin/RewardCentre.h"
#include "standin/Rewards.h"
#include "standin/Social.h"

// The martial contest: from Monday to Saturday evening players fight for points, and spend honour in its shop. Until
// Monday it shows the three best of the week instead of opponents.
namespace {

constexpr int freeTries = 20, maxBoughtTries = 10, goldPerTry = 50, energyPerFight = 2;
constexpr int lastHour = 22, shownRankCount = 50, challengeLimit = 20;
// NPCs have one point for so much power.
constexpr long long powerPerPoint = 900;
constexpr const char* shopTable = "data_biwu_shop_biwu_shop";
// The client sends these numbers as "type". The kind decides who may be fought and what a win
// brings.
enum FightKind { FromList = 1, Revenge, FromRanking };

bool isWeekOver() {
    // The shift by 4 makes Sunday 0 and Saturday 6. On Saturday second 79199 still has hour 21 and
    // is open; from second 79200, which is 22:00, the contest is closed until Sunday has passed.
    const long long day = (currentDay() + 4) % 7, hour = secondOfDay() / 3600;
    return day == 0 || (day == 6 && hour >= lastHour);
}

int positionIn(const Json& names, const std::string& name) {  // counts from 1; 0 if the name is missing
    int place = 0;
    for (const Json& one : names)
        if (++place; one.toString() == name) return place;
    return 0;
}

// Resets what counts for a week or a day. An account that takes part for the first time keeps the values of its file.
void resetExpiredState(Account& account) {
    if (account["tournamentWeek"].toLong() != currentWeek()) {
        // Without a stored week the player is new here, and the score that came with the account
        // must survive. In later weeks the score starts from 0.
        if (!account["tournamentWeek"].isNull()) account["tournamentScore"] = 0;
        account["tournamentWeek"] = currentWeek();
        // Purchases are limited per week, so this empties with the score, while fights and bought
        // tries below start anew each day.
        account["tournamentTaken"] = Json::object({});
    }
    if (account["tournamentDay"].toLong() != currentDay()) {
        account["tournamentDay"] = currentDay();
        account["tournamentFights"] = 0;
        account["tournamentBought"] = 0;
    }
}

SeasonRanking ranking(Account& account) {
    return {account, "tournamentRanks", currentWeek(), [](const Account& one) {
                // NPCs have no score, so their power stands in for one: an attack of 90000 gives
                // 100 points.
                if (isNpc(one)) return one["attack"].toLong() / powerPerPoint;
                // A player who has not come back this week still has the old score stored, and it
                // must count as 0. A missing week falls back to the current one, so the score from
                // the account's file counts.
                return one["tournamentWeek"].toLong(currentWeek()) == currentWeek() ? one["tournamentScore"].toLong()
                                                                                    : 0;
            }};
}

long long remainingTries(const Account& account) {
    // With 3 bought tries and 21 fights this gives 20 + 3 - 21 = 2. It is right only after
    // resetExpiredState, as both counters may otherwise be from an earlier day.
    return freeTries + account["tournamentBought"].toLong() - account["tournamentFights"].toLong();
}

Json opponentRecord(const Account& one, int quality) {
    return Json::object({{"acc", one.name},
                         {"roleId", one["id"]},
                         {"name", one["name"]},
                         {"level", one["level"]},
                         {"faction", one["guildName"].toString()},
                         {"quality", quality},
                         {"leadId", one["resId"]},
                         {"cls", one["cls"]},
                         {"fashionId", one["fashionId"].toInt()}});
}

// Chooses a weaker, a similar and a stronger opponent. They change each time.
void chooseOpponents(Account& account) {
    // The account itself must be in this list. After it is erased, index own belongs to its former
    // successor, so nobody is matched against himself.
    std::vector<std::string> all = accountsByPower(account);
    const long long own = std::ranges::find(all, account.name) - all.begin();
    all.erase(all.begin() + own);
    const long long turn = account["tournamentTurn"].toLong(), last = (long long)all.size() - 1;
    account["tournamentTurn"] = turn + 1;
    std::set<long long, std::greater<>> chosen;  // The strongest one comes first.
    // The turn shifts the three distances in cycles of 4, 3 and 5, so the pattern repeats only
    // after 60 turns. For own 10 and turn 7 the places are 18, 11 and 5.
    for (long long place : {own + 5 + turn % 4, own + turn % 3, own - 3 - turn % 5}) {
        place = std::clamp(place, 0ll, last);
        while (!chosen.insert(place).second) place = place == last ? 0 : place + 1;
    }
    std::vector<Json> names;
    // The set runs from the highest index to the lowest. This order is stored and matters later,
    // since the position in the list sets the points for a win.
    for (const long long place : chosen) names.push_back(all[std::size_t(place)]);
    account["tournamentOpponents"] = names;
}

std::vector<Json> listedOpponents(Account& account) {
    // Chosen only when the list is empty. Otherwise the same opponents stay until a refresh or a
    // fight from the list, so the client can fight those it was shown.
    if (account["tournamentOpponents"].listSize() == 0) chooseOpponents(account);
    std::vector<Json> all;
    for (const Json& name : account["tournamentOpponents"])
        all.push_back(opponentRecord(account.accounts().account(name.toString()), int(all.size()) + 1));
    return all;
}

Json tournamentReply(Account& account) {
    resetExpiredState(account);
    const SeasonRanking ranks = ranking(account);
    std::vector<Json> best;
    // While the contest runs, best stays empty.
    if (isWeekOver())
        for (const std::string& name : ranks.accountNames())
            if (best.size() < 3) best.push_back(opponentRecord(account.accounts().account(name), int(best.size()) + 1));
    return Json::object({{"resisVal", account["resisVal"]},
                         {"challengeTimes", remainingTries(account)},
                         {"rank", ranks.positionOf(account.name)},
                         {"score", account["tournamentScore"].toLong()},
                         {"buy_num", maxBoughtTries - account["tournamentBought"].toLong()},
                         {"cost", goldPerTry},
                         {"top3", best},
                         {"opponents", listedOpponents(account)},
                         {"nextFleshTime", nowMs()}});
}

void requireContest() {
    if (isWeekOver()) throw RequestRefused{"比武已结束"};
}

Json refreshOpponents(Account& account) {
    requireContest();
    // Replaces the list at no cost and without using up a try.
    chooseOpponents(account);
    return Json::object({{"opponents", listedOpponents(account)}});
}

Json buyTries(Account& account, const Json& parameters) {
    requireContest();
    resetExpiredState(account);
    const long long number = parameters["num"].toLong(), bought = account["tournamentBought"].toLong();
    // Numbers below 1 are refused because a negative one would give a negative price. After 7
    // bought tries, 3 more cost 150 gold, while 4 would make 11 and are refused.
    if (number < 1 || bought + number > maxBoughtTries) throw RequestRefused{"今日可购买次数不足"};
    account.pay("gold", number * goldPerTry);
    account["tournamentBought"] = bought + number;
    return Json::object({{"times", remainingTries(account)}, {"gold", account["gold"]}});
}

// Once a day, adds NPCs that have defeated the player and wait for revenge.
void addEnemies(Account& account) {
    if (account["tournamentBeatenDay"].toLong() == currentDay()) return;
    // Noted at once, so further calls on the same day add nobody. Enemies from earlier days stay
    // in the list.
    account["tournamentBeatenDay"] = currentDay();
    const std::vector<std::string> all = withoutOtherPlayers(accountsByPower(account), account);
    const std::size_t own = std::size_t(std::ranges::find(all, account.name) - all.begin());
    // The indices are unsigned, so min keeps own - 2 from wrapping below 0. For own 1 the places
    // are 3, 0 and 5. For own 0 the middle one is own itself and is skipped, like places past the
    // end and names already listed.
    for (const std::size_t place : {own + 2, own - std::min(own, std::size_t(2)), own + 4})
        if (place < all.size() && place != own && !positionIn(account["tournamentEnemies"], all[place]))
            account["tournamentEnemies"].append(all[place]);
}

Json listEnemies(Account& account) {
    resetExpiredState(account);
    addEnemies(account);
    std::vector<Json> all;
    for (const Json& name : account["tournamentEnemies"]) {
        const Account& one = account.accounts().account(name.toString());
        all.push_back(Json::object({{"role_id", one["id"]},
                                    {"name", one["name"]},
                                    {"level", one["level"]},
                                    {"attack", one["attack"]},
                                    {"cards", lineUpReply(one)}}));
    }
    return Json::object({{"list", all}, {"challengeTimes", remainingTries(account)}});
}

Json listRanking(Account& account) {
    resetExpiredState(account);
    const SeasonRanking ranks = ranking(account);
    std::vector<Json> all;
    for (const std::string& name : ranks.accountNames()) {
        // Only the first 50 are listed, but the player's own rank is sent separately below and may
        // lie beyond them.
        if (int(all.size()) == shownRankCount) break;
        const Account& one = account.accounts().account(name);
        all.push_back(opponentReply(one).with(
            {{"role_id", one["id"]}, {"rank", all.size() + 1}, {"score", ranks.pointsOf(name)}}));
    }
    const Json self = Json::object({{"rank", ranks.positionOf(account.name)},
                                    {"roleId", account["id"]},
                                    {"challengeTimes", remainingTries(account)}});
    return Json::object({{"list", all}, {"self", self}});
}

bool isStillAvailable(Account& account, const Account& one, int kind) {
    // positionIn gives 0 for a missing name, which becomes false here.
    if (kind == FromList) return positionIn(account["tournamentOpponents"], one.name);
    if (kind == Revenge) return positionIn(account["tournamentEnemies"], one.name);
    const SeasonRanking ranks = ranking(account);
    const int own = ranks.positionOf(account.name), place = ranks.positionOf(one.name);
    // From the ranking only players in places 1 to 19 may challenge, and only someone placed above
    // them: from place 12 those in 1 to 11. If the player has no place, own is 0 and no place is
    // below it. An unknown kind ends here as false.
    return kind == FromRanking && own < challengeLimit && place > 0 && place < own;
}

std::vector<Json> cardRewards() {
    return giftRewards("cardsOfTournament");
}

Json checkOpponent(Account& account, const Json& parameters) {
    // Only checks and shows the possible cards. Nothing is paid or counted, so fightOpponent must
    // test everything again.
    requireContest();
    return opponentCheckReply(
        account, isStillAvailable(account, opponentByRoleId(account, parameters["roleId"]), parameters["type"].toInt()),
        cardRewards());
}

Json fightOpponent(Account& account, const Json& parameters) {
    requireContest();
    resetExpiredState(account);
    const int kind = parameters["type"].toInt();
    const Account& one = opponentByRoleId(account, parameters["roleId"]);
    // The list or ranking may have changed since the client showed this opponent, so the choice is
    // tested again on the current state.
    if (one.name == account.name || !isStillAvailable(account, one, kind)) throw RequestRefused{"对手已不在此处"};
    if (remainingTries(account) <= 0) throw RequestRefused{ErrorCode::NoChallengesLeft};
    // All refusals of this function stand above, so energy is paid only for a fight that is
    // allowed. The fight uses up a try whether it is won or lost.
    account.pay("resisVal", energyPerFight);
    account["tournamentFights"] += 1;

    const BattleOutcome fight = simulateDuel(account, one);
    // Must be read before chooseOpponents replaces the list below. Listed opponents give grade 1
    // to 3 by position, revenge and ranking fights always 2.
    const int grade = kind == FromList ? positionIn(account["tournamentOpponents"], one.name) : 2;
    // A win over the third opponent in the list brings 30 points and 60 honour, one in revenge 20
    // and 40. A defeat still brings 2 points and 5 honour.
    const long long points = fight.isWon ? 10 * grade : 2;
    account["tournamentScore"] += points;
    std::vector<Json> cards, gains = {itemRecord(Currency::Honour, fight.isWon ? 20 * grade : 5),
                                      contestExperience(account, energyPerFight)};
    if (fight.isWon) {
        // The number of today's fights is passed on after it was raised, so it is 1 for the first
        // fight of the day.
        cards = giveFirstCard(account, cardRewards(), account["tournamentFights"].toLong());
        std::vector<Json> left;
        for (const Json& name : account["tournamentEnemies"])
            if (name.toString() != one.name) left.push_back(name);
        // Only a won revenge settles the matter. Beating the same enemy from the list or the
        // ranking leaves him among the enemies.
        if (kind == Revenge) account["tournamentEnemies"] = left;
    }
    account.addRewards(gains);
    // A fight from the list brings three new opponents, even after a defeat. Other fights leave
    // the list as it is.
    if (kind == FromList) chooseOpponents(account);
    return contestBattleReply(fight, account, one, cards, gains).with({{"10", std::to_string(points)}});
}

long long remainingPurchases(const Account& account, const Json& ware) {
    // The limit num1 holds for the week, as tournamentTaken is emptied with a new one. A ware that
    // was not bought yet has no entry and counts as 0.
    return ware["num1"].toLong() - account["tournamentTaken"][ware["id"].toString()].toLong();
}

Json listOffers(Account& account) {
    resetExpiredState(account);
    std::vector<Json> all;
    for (const Json& ware : designTable(shopTable).rows())
        all.push_back(Json::object({{"itemId", ware["id"]},
                                    {"number", remainingPurchases(account, ware)},
                                    {"had", account.itemCount(ItemKind(ware["type"].toInt()), ware["item"].toInt())}}));
    return Json::object({{"list", all}, {"honor", account["honor"].toLong()}});
}

Json buyOffer(Account& account, const Json& parameters) {
    resetExpiredState(account);
    const Json ware = designTable(shopTable).find(parameters["itemId"]);
    const long long number = parameters["num"].toLong();
    // A number below 1 would turn price and items negative, so it is refused with the same text as
    // one above the weekly limit.
    if (ware.isNull() || number < 1 || number > remainingPurchases(account, ware)) throw RequestRefused{"兑换次数不足"};
    if (account["level"].toInt() < ware["level"].toInt()) throw RequestRefused{"等级不足"};
    // The number counts purchases, not items. Buying 3 of a ware with num 5 gives 15 items, and a
    // ware without num gives one item each.
    const Json items = itemRecord(ware["type"].toInt(), ware["item"].toInt(), number * ware["num"].toLong(1));
    const std::string id = ware["id"].toString();
    // Tested before paying so that the player reads a text of its own about missing honour.
    if (account["honor"].toLong() < number * ware["price"].toLong())
        throw RequestRefused{ErrorCode::NotEnoughItems, "荣誉不足"};
    account.pay("honor", number * ware["price"].toLong());
    account.addRewards(items);
    account["tournamentTaken"] =
        account["tournamentTaken"].with({{id, account["tournamentTaken"][id].toLong() + number}});
    return Json::object({{"packetOut", Json::array({})}, {"honor", account["honor"].toLong()}});
}
// Registered beside buyOffer for the same request. It fills the field "packetOut", which a
// successful purchase sends empty, with the given bags.
Json fullBagsForOffers(const Json& bags) {
    return Json::object({{"packetOut", bags}});
}

// Closes the ranking and rewards every player in it.
void rewardRanking(Account& account) {
    constexpr int reason = 8;
    SeasonRanking ranks = ranking(account);
    // The ranking is closed before any place is read, so all players are rewarded by the same
    // closed state.
    ranks.close();
    for (Account* one : realPlayers(account)) {
        const int place = ranks.positionOf(one->name);
        if (place == 0 || (*one)["tournamentWeek"].isNull()) continue;  // The player has not taken part yet.
        const Json band = positionBand(designTable("data_biwu_jiangli_biwu_jiangli").rows(), place);
        // The silver grows with the player's level: fix 1000 and ratio 50 give 2000 at level 20.
        // The other rewards of the band are the same for each level.
        const long long silver = band["fix"].toLong() + band["ratio"].toLong() * (*one)["level"].toLong();
        std::vector<Json> items = rewardCentreItems(itemRecord(Currency::Silver, silver));
        for (const Json& item : rewardCentreItemsFrom(band, rewardColumns)) items.push_back(item);
        addToRewardCentre(*one, reason, items, {place});
    }
}

}  // namespace

const StoredNamesRegistration tournamentStoredNames = {"tournamentScore",   "tournamentWeek",     "tournamentDay",
                                                       "tournamentFights",  "tournamentBought",   "tournamentOpponents",
                                                       "tournamentEnemies", "tournamentTurn",     "tournamentTaken",
                                                       "tournamentRanks",   "tournamentBeatenDay"};
const HandlerRegistration tournamentHandlers = {{"tournament.getInfo", tournamentReply},
                                                {"tournament.refresh", refreshOpponents},
                                                {"tournament.buy", buyTries},
                                                {"tournament.enemyList", listEnemies},
                                                {"tournament.rankList", listRanking},
                                                {"tournament.check", checkOpponent},
                                                {"tournament.challenge", fightOpponent},
                                                {"tournament.exchangeList", listOffers},
                                                {"tournament.exchange", {buyOffer, fullBagsForOffers}}};
// Uses the same lastHour as isWeekOver, so the ranking closes just when new fights are refused. If
// one changed alone, points could still be won after the rewards.
const DeadlineRegistration tournamentDeadlines = {
    {[](Account&) { return nextWeekdayTimeMs(Saturday, lastHour); }, rewardRanking}};

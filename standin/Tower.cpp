/*
 * Runs a climb whose whole state lies in the account: the enemies drawn for it, the last floor
 * won, the chests opened and the health left to each hero. prepareFloors fills in what is missing,
 * so the entry, fight and restart handlers call it first. A climb alternates between fightFloor
 * and openChest, because the next fight is refused until the chest of the last won floor is open.
 * restartTower charges for the restart, sends on an unopened chest, clears the climb and answers
 * with the fresh state through towerReply.
 */
#include <algorithm>

#include "standin/BattleSetup.h"
#include "standin/DesignTables.h"
#include "standin/LineUp.h"
#include "standin/Opponents.h"
#include "standin/RewardCentre.h"
#include "standin/Rewards.h"
#include "standin/Tokens.h"
#include "standin/Unlocks.h"

// The tower: fifteen floors with rising power. Heroes keep their wounds until the player restarts.
namespace {

// With these values the lowest price of a paid restart is 50, 100 and then 150 gold on the same
// day.
constexpr int floorCount = 15, maxPaidRestarts = 3, firstRestartGold = 50, restartGoldIncrease = 50;
// The stored floor, as the client expects it, before the first victory and after a restart.
constexpr int noFloor = -1;
// The levels of players whose usual power the enemies have, so that players get higher as they grow.
constexpr int floorLevels[floorCount] = {31, 33, 35, 37, 39, 41, 43, 43, 45, 46, 46, 47, 48, 58, 75};

// The share of health that a hero has left.
double remainingHealthShare(const Account& account, const std::string& hero) {
    return account["towerLives"][hero].toDouble(1);
}

// At least 1, so that a hero without a usable health value still has a full health above zero.
long long maxHealth(const Json& hero) {
    return std::max(1ll, hero["base"][0].toLong());
}

// Chooses the enemies of all floors, which stay until the player restarts. They have a full line-up, because fewer
// enemies with the same power are harder to defeat.
void prepareFloors(Account& account) {
    // The number of stored enemies tells whether the floors are ready. Clearing towerEnemies is
    // therefore enough to have new ones drawn at the next call.
    if (account["towerEnemies"].listSize() == floorCount) return;
    std::vector<std::string> all = accountsByPower(account);
    // The player never meets himself. Rivals with fewer heroes than the player has open slots are
    // dropped too, which is how the line-ups stay full.
    std::erase_if(all, [&](const std::string& name) {
        return name == account.name ||
               int(lineUpReply(account.accounts().account(name)).size()) < openLineUpSlots(account);
    });
    std::ranges::reverse(all);  // the weakest first
    std::vector<Json> enemies;
    for (int floor = 0; floor < floorCount; ++floor) {
        // Spreads the floors evenly over the sorted rivals. With 30 rivals, index 7 takes number
        // 30 * 7 / 15 = 14. With 10 rivals, indexes 6 and 7 both take number 4, so a short list
        // repeats rivals instead of running out.
        const Account& one = account.accounts().account(all[all.size() * std::size_t(floor) / floorCount]);
        const int level = floorLevels[floor];
        std::vector<Json> cards;
        int number = 0;
        // Only the look and the places come from the rival. Level and power come from the floor,
        // so a strong rival on a low floor is no harder than that floor asks.
        for (const Json& hero : lineUpReply(one))
            cards.push_back(Json::object({{"id", ++number},
                                          {"cardId", hero["resId"]},
                                          {"cls", hero["cls"]},
                                          {"fashionId", 0},
                                          {"star", hero["star"]},
                                          {"level", level},
                                          {"pos", hero["pos"]}}));
        enemies.push_back(
            Json::object({{"name", one["name"]}, {"combat", expectedPower(level)}, {"showId", 1}, {"cards", cards}}));
    }
    account["towerEnemies"] = enemies;
    // A floor already reached is kept; only an account that has never had one starts at noFloor.
    if (account["towerFloor"].isNull()) account["towerFloor"] = noFloor;
}

// Never below zero, even if the limit falls after some restarts were used today.
long long freeRestarts(const Account& account) {
    return std::max(0ll, vipLimit(account, "tower") - account.todaysValue("towerFree").toLong());
}
long long paidRestartsToday(const Account& account) {
    return account.todaysValue("towerPaid").toLong();
}

// The rewards depend on the level at the time of the call. Item 2 gets an addition: with num 100,
// add 5, silver 50 and level 20 it is 100 + 5 * 20 + 50 = 250. Opening a chest, pricing a restart
// and sending on a forgotten chest all use this, so they agree.
std::vector<Json> floorRewards(const Account& account, int floor) {
    const Json row = designTable("data_lunjian_lunjian").find(floor);
    std::vector<Json> rewards;
    for (int i = 0; i < int(row["itemid"].listSize()); ++i) {
        long long number = row["num"][i].toLong();
        if (row["itemid"][i].toInt() == 2)
            number += row["add"].toLong() * account["level"].toLong() + row["silver"].toLong();
        rewards.push_back(itemRecord(row["type"][i], row["itemid"][i], number));
    }
    return rewards;
}

// A restart costs about as much as the silver and stones that can be won again are worth.
long long restartPrice(const Account& account) {
    constexpr int silver = 2, stones = 11;
    // The best floor ever won counts, not just the present one, so giving up early does not make a
    // restart cheaper.
    const int highest = std::max(account["towerBest"].toInt(), account["towerFloor"].toInt());
    double worth = 0;
    for (int floor = 1; floor <= highest; ++floor)
        for (const Json& one : floorRewards(account, floor))
            worth += one["n"].toDouble() * (one["id"].toInt() == silver   ? 0.001
                                            : one["id"].toInt() == stones ? 0.5
                                                                          : 0);
    // The fraction is cut off, and the lowest price rises with the paid restarts of the day.
    // Rewards of 40000 silver and 100 stones are worth 40 + 50 = 90. That is the price of the
    // first paid restart, while the third costs its minimum of 150.
    return std::max((long long)(worth), firstRestartGold + restartGoldIncrease * paidRestartsToday(account));
}

// The entry handler and the end of a restart share this answer. It lists all heroes in the bag,
// not just the line-up, since wounds decide whom the player can still send.
Json towerReply(Account& account) {
    prepareFloors(account);
    std::vector<Json> heroes;
    for (const Json& hero : account.itemsIn(BagKind::Hero)) {
        const long long full = maxHealth(hero);
        heroes.push_back(
            Json::object({{"id", hero["_id"]},
                          {"cardId", hero["resId"]},
                          {"star", hero["star"]},
                          {"cls", hero["cls"]},
                          {"level", hero["level"]},
                          {"life", (long long)(double(full) * remainingHealthShare(account, hero["_id"].toString()))},
                          {"initLife", full}}));
    }
    return Json::object({{"err", ""},
                         {"enemies", account["towerEnemies"]},
                         {"cards", heroes},
                         {"curFloor", account["towerFloor"]},
                         {"resetTimes", freeRestarts(account) + account["towerMore"].toLong()},
                         {"goldResetTimes", maxPaidRestarts - paidRestartsToday(account)},
                         {"resetGold", restartPrice(account)},
                         {"awards", account["towerTaken"].listSize() ? account["towerTaken"] : Json::array({})},
                         {"gold", account["gold"]}});
}

Json fightFloor(Account& account, const Json& parameters) {
    prepareFloors(account);
    // Floors count from 1 here, while noFloor is -1. Raising it to 0 makes floor 1 the next one
    // for a player who has won nothing.
    const int floor = parameters["floor"].toInt(), won = std::max(0, account["towerFloor"].toInt());
    if (floor != won + 1 || floor > floorCount) throw RequestRefused{ErrorCode::PreviousFloorNotPassed};
    // openChest accepts just the last won floor, so going on with a closed chest would lose its
    // rewards.
    if (won > 0 && !isAmong(account["towerTaken"], won)) throw RequestRefused{"请先领取下方宝箱"};
    const std::string lineUp = parameters["fmt"].toString();
    std::vector<BattleFighter> own = squadFighters(account, lineUp);
    // Places in the line-up count from 1 and the fighters from 0. The wounds are put in before the
    // battle, and one fallen hero in the line-up refuses the whole fight before anything is
    // stored.
    for (const auto& [id, place] : squadCells(lineUp)) {
        const double left = remainingHealthShare(account, id);
        if (left <= 0) throw RequestRefused{"武将已阵亡"};
        own[std::size_t(place) - 1].healthShare = left;
    }
    const Json enemy = account["towerEnemies"][floor - 1];
    std::vector<BattleFighter> enemies(6, 0);
    // The clamp keeps a card with a strange place inside the six cells. If two cards share a
    // place, the later one replaces the earlier.
    for (const Json& card : enemy["cards"])
        enemies[std::size_t(std::clamp(card["pos"].toInt(), 1, 6)) - 1] = {card["cardId"].toInt(), card["cls"].toInt()};
    // The counter rises after defeats as well, so another try at the same floor gets a different
    // seed.
    const long long number = account["fights"].toLong();
    account["fights"] = number + 1;
    const BattleOutcome fight = simulateBattle({.seed = unsigned(number * 7919 + floor),
                                                .ownFighters = own,
                                                .enemies = scaledToPower(enemies, enemy["combat"].toLong())});
    // Starts from the old entries, so that heroes who sat this fight out keep their wounds. Those
    // who fought are added behind them with the health they have after the battle.
    std::vector<Json::Entry> lives = account["towerLives"].entries();
    for (const auto& [id, place] : squadCells(lineUp))
        lives.push_back({id, fight.healthByCell[std::size_t(place) - 1]});
    // A restart is not possible before the first victory, so a defeat on the first floor leaves no wounds.
    if (fight.isWon || floor > 1) account["towerLives"] = Json::object({}).with(lives);
    if (fight.isWon) {
        account["towerFloor"] = floor;
        account["towerBest"] = std::max(floor, account["towerBest"].toInt());
        account.recordDeed("tower", 1);
    }
    return Json::object({{"0", ""},
                         {"1", Json::array({fight.isWon ? 1 : 2})},
                         {"2", Json::array({Json::parse(fight.record)})},
                         {"3", Json::array({})},
                         {"7", account["attack"]}});
}

// Has the err and packetOut of the usual chest answer, but packetOut names the bags, where
// openChest leaves it empty.
Json fullBagsForChest(const Json& bags) {
    return Json::object({{"err", ""}, {"packetOut", bags}});
}
Json openChest(Account& account, const Json& parameters) {
    const int floor = parameters["floor"].toInt();
    // The floor must be the last one won and its chest still closed. The test for floors below 1
    // is needed because a request for -1 would otherwise match noFloor.
    if (floor < 1 || floor != account["towerFloor"].toInt() || isAmong(account["towerTaken"], floor))
        throw RequestRefused{"该宝箱已领取"};
    const std::vector<Json> rewards = floorRewards(account, floor);
    account.addRewards(rewards);
    account["towerTaken"].append(floor);
    return Json::object({{"err", ""},
                         {"packetOut", Json::array({})},
                         {"itemAry", rewards},
                         {"gold", account["gold"]},
                         {"silver", account["silver"]}});
}

// Uses up the free restarts of the day first, then the extra ones in towerMore, and asks for gold
// last.
Json restartTower(Account& account) {
    // Gives towerFloor its starting value for somebody who has never entered, so that the
    // comparison with noFloor works.
    prepareFloors(account);
    if (account["towerFloor"].toInt() == noFloor) throw RequestRefused{"尚未登塔，无需重置"};
    if (freeRestarts(account) > 0) {
        account.todaysValue("towerFree") += 1;
    } else if (account["towerMore"].toLong() > 0) {
        account["towerMore"] -= 1;
    } else {
        if (paidRestartsToday(account) >= maxPaidRestarts) throw RequestRefused{"今日重置次数已用完"};
        // The price is taken before the paid count rises. Otherwise the player would pay the next,
        // higher minimum instead of the one towerReply showed.
        account.pay("gold", restartPrice(account));
        account.todaysValue("towerPaid") = paidRestartsToday(account) + 1;
    }
    // Must come before the clearing below, which wipes both the floor and the list of opened
    // chests that this test reads.
    if (const int floor = account["towerFloor"].toInt(); floor > 0 && !isAmong(account["towerTaken"], floor)) {
        constexpr int reason = 30;  // for the chest that was not opened
        addToRewardCentre(account, reason, rewardCentreItems(floorRewards(account, floor)), {floor});
    }
    // towerBest is left alone, since restartPrice goes by it. The missing enemies make towerReply
    // draw new ones.
    account["towerEnemies"] = account["towerTaken"] = account["towerLives"] = Json();
    account["towerFloor"] = noFloor;
    return towerReply(account);
}

}  // namespace

// These restarts do not end with the day, unlike the free ones: towerMore is a plain value that
// only restartTower lowers.
void addTowerRestarts(Account& account, long long count) {
    account["towerMore"] += count;
}

const StoredNamesRegistration towerStoredNames = {"towerFloor", "towerBest", "towerLives", "towerFree",
                                                  "towerMore",  "towerPaid", "towerTaken", "towerEnemies"};
// The chest has a second function beside its handler, which answers with the list of bags.
const HandlerRegistration towerHandlers = {{"swordfight.enterSword", towerReply},
                                           {"swordfight.fight", fightFloor},
                                           {"swordfight.award", {openChest, fullBagsForChest}},
                                           {"swordfight.reset", restartTower}};

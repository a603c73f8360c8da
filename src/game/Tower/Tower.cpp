#include "game/Tower/Tower.h"

#include "data/Player.h"
#include "data/Price.h"
#include "engine/Random.h"
#include "game/Player/PlayerSettingsKey.h"

namespace {

Item heroOf(const Json& card, const std::string& playerName) {
    Item hero = Item::hero(card["cardId"].toInt(), card["cls"].toInt());
    hero.qualityOverride = card["star"].toInt();
    hero.costumeId = card["fashionId"].toInt();
    if (hero.isAnyPlayersCharacter()) hero.nameOverride = playerName;
    return hero;
}

}  // namespace

Guardian::Guardian(const Json& record) : name(record["name"].toString()), power(record["combat"].toLong()) {
    const Json cards = record["cards"];
    for (const Json& card : cards) lineUp.push_back({heroOf(card, name), card["level"].toInt(), card["pos"].toInt()});
    if (lineUp.empty()) return;
    shownHero = lineUp[std::size_t(theRandom().between(0, int(lineUp.size()) - 1))].hero;
    for (std::size_t i = 0; i < lineUp.size(); ++i)
        if (cards[int(i)]["id"].toString() == record["showId"].toString()) shownHero = lineUp[i].hero;
}

void Tower::load(const Json& reply) {
    // Servers send -1 until the player has started to climb.
    const int currentFloor = reply["curFloor"].toInt();
    hasStartedClimb = currentFloor >= 0;
    highestWonFloorThisClimb = std::clamp(currentFloor, 0, floorCount);
    floorsWithClaimedChest.clear();
    for (const Json& record : reply["awards"]) floorsWithClaimedChest.insert(record.toInt());
    guardians.clear();
    for (const Json& record : reply["enemies"])
        if (guardians.size() < std::size_t(floorCount)) guardians.emplace_back(record);
    List<Json> records;
    for (const Json& card : reply["cards"])
        records.push_back(card.with({{"resId", card["cardId"]}, {"cardId", card["id"]}}));
    candidates = candidatesFrom(records);
    std::ranges::stable_sort(candidates, std::greater(), &Candidate::stars);
    remainingFreeRestarts = reply["resetTimes"].toInt();
    remainingPaidRestarts = reply["goldResetTimes"].toInt();
    restartPriceGold = reply["resetGold"].toInt();
}

std::string Tower::squadSettingsKey() {
    return playerSettingsKey("huashan_form_info");
}

List<ItemStack> floorChestRewards(const Json& row) {
    List<ItemStack> rewards = itemStacksInRow(row, {"type", "itemid", "num"});
    for (ItemStack& reward : rewards)
        if (reward.id == int(Currency::Silver))
            reward.count += row["add"].toLong() * player().level() + row["silver"].toLong();
    return rewards;
}

#include "game/Tower/Tower.h"

#include "data/Player.h"
#include "engine/Random.h"
#include "game/Player/OwnKey.h"

namespace {

Thing heroOf(const Value& card, const std::string& leader) {
    Thing hero = Thing::hero(card["cardId"].toInt(), card["cls"].toInt());
    hero.star = card["star"].toInt();
    hero.costume = card["fashionId"].toInt();
    if (hero.isOwnFigure()) hero.called = leader;
    return hero;
}

}  // namespace

Guardian::Guardian(const Value& told) : name(told["name"].toString()), power(told["combat"].toLong()) {
    const Value cards = told["cards"];
    for (const Value& card : cards) team.push_back({heroOf(card, name), card["level"].toInt(), card["pos"].toInt()});
    if (team.empty()) return;
    figure = team[std::size_t(theRandom().between(0, int(team.size()) - 1))].hero;
    for (std::size_t i = 0; i < team.size(); ++i)
        if (cards[int(i)]["id"].toString() == told["showId"].toString()) figure = team[i].hero;
}

void Tower::load(const Value& reply) {
    floor = std::min(reply["curFloor"].toInt(), floors);
    taken.clear();
    for (const Value& one : reply["awards"]) taken.insert(one.toInt());
    guardians.clear();
    for (const Value& one : reply["enemies"])
        if (guardians.size() < std::size_t(floors)) guardians.emplace_back(one);
    List<Value> records;
    for (const Value& card : reply["cards"])
        records.push_back(card.with({{"resId", card["cardId"]}, {"cardId", card["id"]}}));
    heroes = candidatesFrom(records);
    std::ranges::stable_sort(heroes, std::greater(), &Candidate::stars);
    freeBeginnings = reply["resetTimes"].toInt();
    paidBeginnings = reply["goldResetTimes"].toInt();
    price = reply["resetGold"].toInt();
}

std::string Tower::memory() {
    return ownKey("huashan_form_info");
}

List<Reward> floorPrizes(const Value& row) {
    List<Reward> prizes = rewardsOf(row, {"type", "itemid", "num"});
    for (Reward& prize : prizes)
        if (prize.id == 2) prize.count += row["add"].toLong() * player().level() + row["silver"].toLong();
    return prizes;
}

/*
 * Holds the server's last full reply as one record and lets the getters work out their lists from
 * it on demand. load replaces the record, while update and take lay changed entries over it. Lists
 * returned earlier are copies and do not follow such changes.
 */
#include "game/Luck/LimitHeroModel.h"

#include <algorithm>

#include "data/Texts.h"

namespace {
constexpr int farBehind = 1000;  // no rank is told from here on
}

void LimitHeroModel::load(const Value& reply) {
    record_ = reply;
    freeAt_ = Moment::in(reply["free_rest_time"]);
    // Taken after the record is replaced, so gainedLuck is 0 after a load.
    luckBefore_ = luck();
}

void LimitHeroModel::update(const Value& reply) {
    // Must come before the merge: with luck going from 30 to 45, gainedLuck then gives 15.
    luckBefore_ = luck();
    record_ = record_.with(reply.entries());
    if (reply.has("free_rest_time")) freeAt_ = Moment::in(reply["free_rest_time"]);
}

void LimitHeroModel::take(std::size_t chest) {
    List<Value> states(record_["packgeState"].begin(), record_["packgeState"].end());
    // An index past the end changes nothing.
    if (chest < states.size()) states[chest] = 1;
    record_ = record_.with({{"packgeState", states}});
}

List<Thing> LimitHeroModel::heroes() const {
    List<Thing> all;
    for (const char* card : {"card1", "card2", "card3"})
        if (const int id = record_["lcb"][card].toInt(); id > 0) all.push_back(Thing::hero(id));
    return all;
}

List<List<Thing>> LimitHeroModel::heroesByRank() const {
    List<List<Thing>> all;
    for (const char* band : {"reward1", "reward2", "reward3"}) {
        // A band without heroes still gets its empty list, so positions match the bands.
        all.emplace_back();
        for (const Value& hero : record_["lcb"][band]) all.back().push_back(Thing::hero(hero.toInt()));
    }
    return all;
}

List<LimitHeroModel::Chest> LimitHeroModel::chests() const {
    const Value settings = record_["lcb"], taken = record_["packgeState"];
    List<Chest> all;
    // The three arrays share one index, and scoreLimit sets the number of chests.
    for (int i = 0; i < int(settings["scoreLimit"].size()); ++i)
        all.push_back({.needed = settings["scoreLimit"][i].toInt(),
                       .taken = taken[i].toInt() == 1,
                       .things = rewardsFrom(settings["probItems"][i])});
    return all;
}

List<LimitHeroModel::Rank> LimitHeroModel::ranks() const {
    List<Rank> all;
    // runkid counts from 0, so 0 becomes place 1. Clamping first keeps the addition from
    // overflowing: 5000 becomes 1001 and -7 becomes 0, and placeText gives neither as a number.
    for (const Value& one : record_["rlblist"])
        all.push_back(
            {std::clamp(one["runkid"].toInt(), -1, farBehind) + 1, one["username"].toString(), one["score"].toInt()});
    return all;
}

std::string placeText(int rank) {
    return rank > 0 && rank < farBehind ? std::to_string(rank) : tr("@Over1000Persons");
}

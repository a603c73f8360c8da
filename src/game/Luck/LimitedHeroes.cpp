#include "game/Luck/LimitedHeroes.h"

#include <algorithm>

#include "data/Texts.h"

namespace {
// Positions from here on are not shown as numbers.
constexpr int farBehind = 1000;
}  // namespace

void LimitedHeroes::load(const Json& reply) {
    record_ = reply;
    nextFreeDrawAt_ = TimePoint::in(reply["free_rest_time"]);
    luckBefore_ = luck();
}

void LimitedHeroes::update(const Json& reply) {
    luckBefore_ = luck();
    record_ = record_.with(reply.entries());
    if (reply.has("free_rest_time")) nextFreeDrawAt_ = TimePoint::in(reply["free_rest_time"]);
}

void LimitedHeroes::markChestClaimed(std::size_t chestIndex) {
    List<Json> states(record_["packgeState"].begin(), record_["packgeState"].end());
    if (chestIndex < states.size()) states[chestIndex] = 1;
    record_ = record_.with({{"packgeState", states}});
}

List<Item> LimitedHeroes::heroes() const {
    List<Item> all;
    for (const char* card : {"card1", "card2", "card3"})
        if (const int id = record_["lcb"][card].toInt(); id > 0) all.push_back(Item::hero(id));
    return all;
}

List<List<Item>> LimitedHeroes::heroesByPosition() const {
    List<List<Item>> all;
    for (const char* band : {"reward1", "reward2", "reward3"}) {
        all.emplace_back();
        for (const Json& hero : record_["lcb"][band]) all.back().push_back(Item::hero(hero.toInt()));
    }
    return all;
}

List<LimitedHeroes::Chest> LimitedHeroes::chests() const {
    const Json settings = record_["lcb"], taken = record_["packgeState"];
    List<Chest> all;
    for (int i = 0; i < int(settings["scoreLimit"].size()); ++i)
        all.push_back({.neededPoints = settings["scoreLimit"][i].toInt(),
                       .isClaimed = taken[i].toInt() == 1,
                       .items = itemStacksFrom(settings["probItems"][i])});
    return all;
}

List<LimitedHeroes::RankingEntry> LimitedHeroes::ranking() const {
    List<RankingEntry> all;
    for (const Json& one : record_["rlblist"])
        all.push_back(
            {std::clamp(one["runkid"].toInt(), -1, farBehind) + 1, one["username"].toString(), one["score"].toInt()});
    return all;
}

std::string positionText(int position) {
    return position > 0 && position < farBehind ? std::to_string(position) : tr("@Over1000Persons");
}

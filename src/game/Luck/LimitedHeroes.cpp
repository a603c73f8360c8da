/*
 * Keeps the state of the limited heroes as the last full reply with later changes merged in, and
 * works out heroes, chests and ranking from it on each call. load() replaces the record, while
 * loadDraw() and markChestClaimed() change parts of it.
 */
#include "game/Luck/LimitedHeroes.h"

#include <algorithm>

#include "data/Texts.h"

namespace {
// Positions from here on are not shown as numbers.
constexpr int firstHiddenPosition = 1000;
}  // namespace

void LimitedHeroes::load(const Json& reply) {
    record_ = reply;
    nextFreeDrawAt_ = TimePoint::in(reply["free_rest_time"]);
    luckBeforeLastDraw_ = luck();
}

void LimitedHeroes::loadDraw(const Json& reply) {
    // The old luck must be noted before the merge, as luckFromLastDraw() is the difference: 20
    // before and 30 after give 10.
    luckBeforeLastDraw_ = luck();
    record_ = record_.with(reply.entries());
    if (reply.has("free_rest_time")) nextFreeDrawAt_ = TimePoint::in(reply["free_rest_time"]);
}

void LimitedHeroes::markChestClaimed(std::size_t chestIndex) {
    // The states are changed in a copy that then replaces the old list; an index beyond its end
    // changes nothing.
    List<Json> states(record_["packgeState"].begin(), record_["packgeState"].end());
    if (chestIndex < states.size()) states[chestIndex] = 1;
    record_ = record_.with({{"packgeState", states}});
}

List<Item> LimitedHeroes::featuredHeroes() const {
    List<Item> all;
    for (const char* card : {"card1", "card2", "card3"})
        if (const int id = record_["lcb"][card].toInt(); id > 0) all.push_back(Item::hero(id));
    return all;
}

List<List<Item>> LimitedHeroes::rewardHeroesByPositionBand() const {
    List<List<Item>> heroLists;
    for (const char* band : {"reward1", "reward2", "reward3"}) {
        heroLists.emplace_back();
        for (const Json& hero : record_["lcb"][band]) heroLists.back().push_back(Item::hero(hero.toInt()));
    }
    return heroLists;
}

List<LimitedHeroes::Chest> LimitedHeroes::chests() const {
    const Json settings = record_["lcb"], claimed = record_["packgeState"];
    List<Chest> chests;
    for (int i = 0; i < int(settings["scoreLimit"].listSize()); ++i)
        chests.push_back({.neededPoints = settings["scoreLimit"][i].toInt(),
                          .isClaimed = claimed[i].toInt() == 1,
                          .items = itemStacksFrom(settings["probItems"][i])});
    return chests;
}

List<LimitedHeroes::RankingEntry> LimitedHeroes::ranking() const {
    List<RankingEntry> entries;
    // runkid counts from 0, so 4 becomes position 5. The clamp comes before adding 1, so a huge
    // value gives 1001 and cannot overflow.
    for (const Json& record : record_["rlblist"])
        entries.push_back({std::clamp(record["runkid"].toInt(), -1, firstHiddenPosition) + 1,
                           record["username"].toString(), record["score"].toInt()});
    return entries;
}

// Positions 1 to 999 are shown as numbers; 0, negative and higher ones get the other text.
std::string rankingPositionText(int position) {
    return position > 0 && position < firstHiddenPosition ? std::to_string(position) : tr("@Over1000Persons");
}

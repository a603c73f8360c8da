#include "game/Roaming/Journeys.h"

#include <algorithm>
#include <map>

#include "data/Player.h"
#include "data/Tables.h"

namespace {

constexpr double oneForTheProvince = 10000, missing = -100000;

Json rowOf(int province) {
    return table("data_chuangdang_chuangdang").find(province);
}

List<ItemStack> findsOf(const Json& group) {
    List<ItemStack> finds;
    for (const Json& row : table("data_chuangdangdrop_chuangdangdrop").rows())
        if (row["group"].toInt() == group.toInt())
            finds.push_back(
                {{.kind = ItemKind(row["type"].toInt()), .id = row["itemId"].toInt()}, row["num"].toLong()});
    return finds;
}

}  // namespace

Journey::Journey(const Json& record)
    : province(record["mapId"].toInt()),
      lengthOption(std::clamp(record["duration"].toInt(), 1, 3)),
      difficulty(std::clamp(record["level"].toInt(), int(Normal), int(Hard))),
      hero(Item::hero(record["resId"].toInt(), record["cls"].toInt())),
      startedAt(unixSecondsFrom(record["startTime"])),
      finalRewards(itemStacksFrom(record["finalReward"])),
      reportedState_(State(std::clamp(record["status"].toInt(), 0, 2))) {
    for (const Json& event : record["reward"])
        events.push_back(
            {event["eventId"].toInt(),
             {{.kind = ItemKind(event["type"].toInt()), .id = event["id"].toInt()}, event["num"].toLong()}});
}

Json Journey::provinceRow() const {
    return rowOf(province);
}

int Journey::departureCost() const {
    return provinceRow()[difficulty == Normal ? "tili" : "yuanbao"][lengthOption - 1].toInt();
}

double Journey::endsAt() const {
    return startedAt + provinceRow()["waitTime"][lengthOption - 1].toDouble();
}

Journey::State Journey::state() const {
    return reportedState_ == Travelling && TimePoint(endsAt()).hasPassed() ? Finished : reportedState_;
}

double Journey::eventTime(int eventNumber) const {
    return startedAt + eventNumber * provinceRow()["timeInterval"][difficulty - 1].toDouble();
}

int Journey::pastEventCount() const {
    if (state() != Travelling) return int(events.size());
    int happened = 0;
    while (happened < int(events.size()) && TimePoint(eventTime(happened + 1)).hasPassed()) ++happened;
    return happened;
}

List<ItemStack> Journey::foundItems() const {
    List<ItemStack> all;
    for (int i = 0; i < pastEventCount(); ++i) all.push_back(events[std::size_t(i)].foundItem);
    if (state() == Finished) std::ranges::copy(finalRewards, std::back_inserter(all));
    return mergedStacks(all);
}

bool Journey::hasAffinityWith(const Item& one) const {
    return std::ranges::any_of(affinitiesIn(province, difficulty), [&](const HeroAffinity& kin) {
        return kin.hero.id == one.id && one.rank >= kin.minRank;
    });
}

List<ItemStack> commonFindsIn(int province, int difficulty) {
    return findsOf(rowOf(province)["randomDrop"][difficulty - 1]);
}

List<HeroAffinity> affinitiesIn(int province, int difficulty) {
    const Json row = rowOf(province);
    const auto column = [&](const char* name) { return row[fmt::format("{}{}", name, difficulty)]; };
    const Json heroes = column("role");
    List<HeroAffinity> all;
    for (int i = 0; i < int(heroes.size()); ++i)
        if (const int card = heroes[i].toInt(); card > 0)
            all.push_back({Item::hero(card, 0), column("cls")[i].toInt(), findsOf(column("roleDrop")[i])});
    return all;
}

// The player's plans for provinces without a traveller are kept.
void Journeys::load(const Json& reply) {
    const List<Journey> before = std::exchange(all_, {});
    for (const Json& record : reply) {
        Journey& journey = all_.emplace_back(record);
        const auto planned = std::ranges::find(before, journey.province, &Journey::province);
        if (planned != before.end() && journey.state() == Journey::AtHome) {
            journey.lengthOption = planned->lengthOption;
            journey.difficulty = planned->difficulty;
            if (const CheckedPointer<const OwnedItem> hero =
                    planned->chosenTraveller ? player().heroes().find(planned->chosenTraveller->instanceId) : nullptr)
                journey.chosenTraveller = *hero;
        }
    }
}

Journey& Journeys::journeyIn(int province) {
    const auto known = std::ranges::find(all_, province, &Journey::province);
    return known == all_.end() ? all_.emplace_back(Json::object({{"mapId", province}})) : *known;
}

void Journeys::loadDeparture(const Json& record) {
    const Journey journey(record);
    journeyIn(journey.province) = journey;
}

void Journeys::markCollected(int province) {
    Journey& journey = journeyIn(province);
    journey.reportedState_ = Journey::AtHome;
    journey.events.clear();
    journey.finalRewards.clear();
}

bool Journeys::isTravelling(int heroId) const {
    return std::ranges::any_of(all_, [heroId](const Journey& one) {
        return one.hero.id == heroId && one.reportedState_ == Journey::Travelling;
    });
}

void Journeys::chooseTraveller(int province, const std::optional<OwnedItem>& hero) {
    for (Journey& journey : all_)
        if (hero && journey.chosenTraveller && journey.chosenTraveller->id == hero->id) journey.chosenTraveller.reset();
    journeyIn(province).chosenTraveller = hero;
}

// Only the hero with the highest rank is listed for each card.
List<OwnedItem> Journeys::travellers(int province) {
    const Journey& to = journeyIn(province);
    std::map<int, OwnedItem> best;
    for (const OwnedItem& hero : player().heroes().all()) {
        if (hero.isPlayerCharacter() || (to.chosenTraveller && to.chosenTraveller->id == hero.id)) continue;
        const auto [known, isNew] = best.emplace(hero.id, hero);
        if (!isNew && hero.rank > known->second.rank) known->second = hero;
    }
    List<OwnedItem> all;
    for (const auto& [card, hero] : best) all.push_back(hero);
    std::ranges::stable_sort(all, std::greater(), [&](const OwnedItem& hero) {
        return hero.level + 100 * hero.rank + 1000 * hero.quality() + oneForTheProvince * to.hasAffinityWith(hero) +
               missing * isTravelling(hero.id);
    });
    return all;
}

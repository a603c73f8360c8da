/*
 * Turns the server's journey records into journeys by province, works out from the clock what has
 * already happened, and ranks the heroes who could go next. A journey carries its whole list of
 * events from the departure on, and state() and pastEventCount() decide at each call how much of
 * it is past. The player's plan for the next journey lives in the same entry, so the methods that
 * take in replies have to say what becomes of it.
 */
#include "game/Roaming/Journeys.h"

#include <algorithm>
#include <map>

#include "data/Player.h"
#include "data/Tables.h"

namespace {

constexpr double affinityWeight = 10000, awayWeight = -100000;

Json provinceRowOf(int province) {
    return table("data_chuangdang_chuangdang").find(province);
}

List<ItemStack> itemsInGroup(const Json& group) {
    List<ItemStack> items;
    for (const Json& row : table("data_chuangdangdrop_chuangdangdrop").rows())
        if (row["group"].toInt() == group.toInt())
            items.push_back(
                {{.kind = ItemKind(row["type"].toInt()), .id = row["itemId"].toInt()}, row["num"].toLong()});
    return items;
}

}  // namespace

// The clamps keep later table lookups in range, as these numbers minus 1 serve as list indexes,
// and they make the cast to State valid. They also cover records with nothing but a `mapId`, such
// as findOrAddJourney() creates.
Journey::Journey(const Json& record)
    : provinceId(record["mapId"].toInt()),
      lengthOptionNumber(std::clamp(record["duration"].toInt(), 1, 3)),
      difficulty(std::clamp(record["level"].toInt(), int(Normal), int(Hard))),
      currentOrLastTraveller(Item::hero(record["resId"].toInt(), record["cls"].toInt())),
      startUnixSeconds(unixSecondsFrom(record["startTime"])),
      finalRewards(itemStacksFrom(record["finalReward"])),
      reportedState_(State(std::clamp(record["status"].toInt(), 0, 2))) {
    for (const Json& event : record["reward"])
        pastAndFutureEvents.push_back(
            {event["eventId"].toInt(),
             {{.kind = ItemKind(event["type"].toInt()), .id = event["id"].toInt()}, event["num"].toLong()}});
}

Json Journey::provinceRow() const {
    return provinceRowOf(provinceId);
}

Price Journey::departurePrice() const {
    const bool costsStamina = difficulty == Normal;
    return {costsStamina ? Currency::Stamina : Currency::Gold,
            provinceRow()[costsStamina ? "tili" : "yuanbao"][lengthOptionNumber - 1].toInt()};
}

double Journey::endUnixSeconds() const {
    return startUnixSeconds + provinceRow()["waitTime"][lengthOptionNumber - 1].toDouble();
}

Journey::State Journey::state() const {
    return reportedState_ == Travelling && TimePoint(endUnixSeconds()).hasPassed() ? Finished : reportedState_;
}

double Journey::eventUnixSeconds(int eventNumber) const {
    // Events are numbered from 1, so the first one comes one interval after the start: with a
    // start of 1000 and an interval of 600, event 2 happens at 2200.
    return startUnixSeconds + eventNumber * provinceRow()["timeInterval"][difficulty - 1].toDouble();
}

int Journey::pastEventCount() const {
    if (state() != Travelling) return int(pastAndFutureEvents.size());
    int eventCount = 0;
    // The event at index `eventCount` has the number `eventCount + 1`. With an interval of 600 and
    // 1500 seconds gone, events 1 and 2 (at 600 and 1200) have passed and event 3 (at 1800) has
    // not, so the result is 2.
    while (eventCount < int(pastAndFutureEvents.size()) && TimePoint(eventUnixSeconds(eventCount + 1)).hasPassed())
        ++eventCount;
    return eventCount;
}

List<ItemStack> Journey::rewardsSoFar() const {
    List<ItemStack> items;
    for (int i = 0; i < pastEventCount(); ++i) items.push_back(pastAndFutureEvents[std::size_t(i)].foundItem);
    if (state() == Finished) std::ranges::copy(finalRewards, std::back_inserter(items));
    return mergedStacks(items);
}

bool Journey::hasAffinityWith(const Item& hero) const {
    return std::ranges::any_of(affinitiesIn(provinceId, difficulty), [&](const HeroAffinity& affinity) {
        return affinity.hero.id == hero.id && hero.rank >= affinity.minRank;
    });
}

List<ItemStack> findsForAnyHero(int provinceId, int difficulty) {
    return itemsInGroup(provinceRowOf(provinceId)["randomDrop"][difficulty - 1]);
}

List<HeroAffinity> affinitiesIn(int provinceId, int difficulty) {
    const Json row = provinceRowOf(provinceId);
    // The columns are parallel lists, such as `role1`, `cls1` and `roleDrop1` for difficulty 1.
    // Entries without a card are skipped below, but the index still moves on, so the lists stay
    // aligned.
    const auto column = [&](const char* name) { return row[fmt::format("{}{}", name, difficulty)]; };
    const Json heroes = column("role");
    List<HeroAffinity> affinities;
    for (int i = 0; i < int(heroes.listSize()); ++i)
        if (const int card = heroes[i].toInt(); card > 0)
            affinities.push_back({Item::hero(card, 0), column("cls")[i].toInt(), itemsInGroup(column("roleDrop")[i])});
    return affinities;
}

// The player's plans for provinces without a traveller are kept.
void Journeys::load(const Json& reply) {
    // The old entries move into a local list that ends with this method, so no reference to a
    // journey may be kept across a load.
    const List<Journey> journeysBefore = std::exchange(journeyOfEachProvince_, {});
    for (const Json& record : reply) {
        Journey& journey = journeyOfEachProvince_.emplace_back(record);
        const auto journeyBefore = std::ranges::find(journeysBefore, journey.provinceId, &Journey::provinceId);
        if (journeyBefore != journeysBefore.end() && journey.state() == Journey::AtHome) {
            journey.lengthOptionNumber = journeyBefore->lengthOptionNumber;
            journey.difficulty = journeyBefore->difficulty;
            // The hero is looked up again by instance, which brings his current data into the plan
            // and drops him if the player no longer has him.
            if (const CheckedPointer<const OwnedItem> hero =
                    journeyBefore->chosenTraveller ? player().heroes().find(journeyBefore->chosenTraveller->instanceId)
                                                   : nullptr)
                journey.chosenTraveller = *hero;
        }
    }
}

Journey& Journeys::findOrAddJourney(int provinceId) {
    const auto found = std::ranges::find(journeyOfEachProvince_, provinceId, &Journey::provinceId);
    return found == journeyOfEachProvince_.end()
               ? journeyOfEachProvince_.emplace_back(Json::object({{"mapId", provinceId}}))
               : *found;
}

void Journeys::loadDeparture(const Json& record) {
    const Journey journey(record);
    findOrAddJourney(journey.provinceId) = journey;
}

void Journeys::markCollected(int provinceId) {
    Journey& journey = findOrAddJourney(provinceId);
    journey.reportedState_ = Journey::AtHome;
    // pastEventCount() counts all events of a journey at home, so rewardsSoFar() would still
    // return them if they stayed.
    journey.pastAndFutureEvents.clear();
    journey.finalRewards.clear();
}

bool Journeys::isReportedTravelling(int heroId) const {
    return std::ranges::any_of(journeyOfEachProvince_, [heroId](const Journey& journey) {
        return journey.currentOrLastTraveller.id == heroId && journey.reportedState_ == Journey::Travelling;
    });
}

void Journeys::chooseTraveller(int provinceId, const OwnedItem& hero) {
    // Clearing comes first, since it also covers this province and would otherwise remove the new
    // choice.
    for (Journey& journey : journeyOfEachProvince_)
        if (journey.chosenTraveller && journey.chosenTraveller->id == hero.id) journey.chosenTraveller.reset();
    findOrAddJourney(provinceId).chosenTraveller = hero;
}

// Only the hero with the highest rank is listed for each card.
List<OwnedItem> Journeys::travellerCandidatesAwayLast(int provinceId) {
    const Journey& journey = findOrAddJourney(provinceId);
    std::map<int, OwnedItem> bestByCard;
    for (const OwnedItem& hero : player().heroes().all()) {
        if (hero.isAnyPlayersCharacter() || (journey.chosenTraveller && journey.chosenTraveller->id == hero.id))
            continue;
        const auto [entry, isNew] = bestByCard.emplace(hero.id, hero);
        if (!isNew && hero.rank > entry->second.rank) entry->second = hero;
    }
    List<OwnedItem> heroes;
    for (const auto& [card, hero] : bestByCard) heroes.push_back(hero);
    // For example, level 80, rank 5 and quality 4 give 80 + 500 + 4000 = 4580. An affinity lifts
    // that to 14580, and being away lowers it to -85420. Equal scores keep the ascending card
    // order of the map.
    std::ranges::stable_sort(heroes, std::greater(), [&](const OwnedItem& hero) {
        return hero.level + 100 * hero.rank + 1000 * hero.quality() + affinityWeight * journey.hasAffinityWith(hero) +
               awayWeight * isReportedTravelling(hero.id);
    });
    return heroes;
}

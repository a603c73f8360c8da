#include "game/Roaming/Journeys.h"

#include <algorithm>
#include <map>

#include "data/Player.h"
#include "data/Tables.h"

namespace {

constexpr double oneForTheProvince = 10000, missing = -100000;

Value rowOf(int province) {
    return table("data_chuangdang_chuangdang").find(province);
}

List<Reward> findsOf(const Value& group) {
    List<Reward> finds;
    for (const Value& row : table("data_chuangdangdrop_chuangdangdrop").rows())
        if (row["group"].toInt() == group.toInt())
            finds.push_back(
                {{.kind = ITEM_TYPE(row["type"].toInt()), .id = row["itemId"].toInt()}, row["num"].toLong()});
    return finds;
}

}  // namespace

Journey::Journey(const Value& record)
    : province(record["mapId"].toInt()),
      length(std::clamp(record["duration"].toInt(), 1, 3)),
      hardship(std::clamp(record["level"].toInt(), int(Normal), int(Hard))),
      hero(Thing::hero(record["resId"].toInt(), record["cls"].toInt())),
      start(dateOf(record["startTime"])),
      prizes(rewardsFrom(record["finalReward"])),
      told_(State(std::clamp(record["status"].toInt(), 0, 2))) {
    for (const Value& event : record["reward"])
        events.push_back(
            {event["eventId"].toInt(),
             {{.kind = ITEM_TYPE(event["type"].toInt()), .id = event["id"].toInt()}, event["num"].toLong()}});
}

Value Journey::row() const {
    return rowOf(province);
}

int Journey::cost() const {
    return row()[hardship == Normal ? "tili" : "yuanbao"][length - 1].toInt();
}

double Journey::end() const {
    return start + row()["waitTime"][length - 1].toDouble();
}

Journey::State Journey::state() const {
    return told_ == Travelling && Moment(end()).over() ? Finished : told_;
}

double Journey::timeOf(int event) const {
    return start + event * row()["timeInterval"][hardship - 1].toDouble();
}

int Journey::known() const {
    if (state() != Travelling) return int(events.size());
    int happened = 0;
    while (happened < int(events.size()) && Moment(timeOf(happened + 1)).over()) ++happened;
    return happened;
}

List<Reward> Journey::found() const {
    List<Reward> all;
    for (int i = 0; i < known(); ++i) all.push_back(events[std::size_t(i)].found);
    if (state() == Finished) std::ranges::copy(prizes, std::back_inserter(all));
    return summed(all);
}

bool Journey::suits(const Thing& one) const {
    return std::ranges::any_of(kinshipsIn(province, hardship),
                               [&](const Kinship& kin) { return kin.hero.id == one.id && one.cls >= kin.cls; });
}

List<Reward> findsIn(int province, int hardship) {
    return findsOf(rowOf(province)["randomDrop"][hardship - 1]);
}

List<Kinship> kinshipsIn(int province, int hardship) {
    const Value row = rowOf(province);
    const auto column = [&](const char* name) { return row[fmt::format("{}{}", name, hardship)]; };
    const Value heroes = column("role");
    List<Kinship> all;
    for (int i = 0; i < int(heroes.size()); ++i)
        if (const int card = heroes[i].toInt(); card > 0)
            all.push_back({Thing::hero(card, 0), column("cls")[i].toInt(), findsOf(column("roleDrop")[i])});
    return all;
}

// What is planned stays so.
void Journeys::load(const Value& reply) {
    const List<Journey> before = std::exchange(all_, {});
    for (const Value& record : reply) {
        Journey& journey = all_.emplace_back(record);
        const auto planned = std::ranges::find(before, journey.province, &Journey::province);
        if (planned != before.end() && journey.state() == Journey::AtHome) {
            journey.length = planned->length;
            journey.hardship = planned->hardship;
            if (const Maybe<const Owned> hero =
                    planned->chosen ? player().heroes().find(planned->chosen->object) : nullptr)
                journey.chosen = *hero;
        }
    }
}

Journey& Journeys::of(int province) {
    const auto known = std::ranges::find(all_, province, &Journey::province);
    return known == all_.end() ? all_.emplace_back(Value::object({{"mapId", province}})) : *known;
}

void Journeys::left(const Value& record) {
    const Journey journey(record);
    of(journey.province) = journey;
}

void Journeys::ended(int province) {
    Journey& journey = of(province);
    journey.told_ = Journey::AtHome;
    journey.events.clear();
    journey.prizes.clear();
}

bool Journeys::isAway(int card) const {
    return std::ranges::any_of(
        all_, [card](const Journey& one) { return one.hero.id == card && one.told_ == Journey::Travelling; });
}

void Journeys::choose(int province, const std::optional<Owned>& hero) {
    for (Journey& journey : all_)
        if (hero && journey.chosen && journey.chosen->id == hero->id) journey.chosen.reset();
    of(province).chosen = hero;
}

// Of several with one card the one of the highest class.
List<Owned> Journeys::travellers(int province) {
    const Journey& to = of(province);
    std::map<int, Owned> best;
    for (const Owned& hero : player().heroes().all()) {
        if (hero.isOwnFigure() || (to.chosen && to.chosen->id == hero.id)) continue;
        const auto [known, isNew] = best.emplace(hero.id, hero);
        if (!isNew && hero.cls > known->second.cls) known->second = hero;
    }
    List<Owned> all;
    for (const auto& [card, hero] : best) all.push_back(hero);
    std::ranges::stable_sort(all, std::greater(), [&](const Owned& hero) {
        return hero.level + 100 * hero.cls + 1000 * hero.quality() + oneForTheProvince * to.suits(hero) +
               missing * isAway(hero.id);
    });
    return all;
}

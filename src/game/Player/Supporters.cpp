/*
 * Keeps the player's support places as the server last described them. A whole reply rebuilds the
 * map in load(), while the replies to a single action change one place and whatever totals, charms
 * or gold came along. Only opened places are in the map, so place() makes up a closed one for any
 * other number. Prices and shares are worked out from the tables on demand.
 */
#include "game/Player/Supporters.h"

#include "data/Player.h"
#include "data/SomeRows.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "net/requests/LineUp.h"

namespace {
const SomeRows someKinds{"data_helper_helper", {"attType"}};
}

Value Support::row() const {
    return table("data_helper_helper").find(number);
}

std::string Support::price() const {
    const Value rule = row();
    return rule["goldType"].toInt() == 1 ? rule["expend"].toString() + tr("@SilverLabel") : tr("@Gold", rule["expend"]);
}

// The table holds fractions: with property 0.1 and propertyUp 0.01, level 5 gives (0.1 + 0.05) *
// 100 = 15 percent.
double Support::share(int atLevel) const {
    const Value rule = row();
    return (rule["property"].toDouble() + atLevel * rule["propertyUp"].toDouble()) * 100;
}

Value supportStep(int level) {
    return table("data_helperlevel_helperlevel").find(level);
}

Question Supporters::question() const {
    return {request::supporters, {}, {.keep = [](const Value& reply) { supporters().load(reply); }, .quiet = true}};
}

void Supporters::load(const Value& reply) {
    // When acceptWhole() refuses the reply, the old places, totals and charms all stay.
    if (!acceptWhole()) return;
    places_.clear();
    totals_ = reply["totalProArr"];
    charms_ = reply["fu"].toInt();
    for (const auto& [number, entry] : reply["supports"].entries()) set(number.toInt(), entry);
}

// Who stands there is told in the entry itself, in one within or in both; the hero's own level is "lv".
void Supporters::set(int number, const Value& entry) {
    const Value hero = entry.with(entry["roleCard"].entries());
    Support support{.number = number, .open = true, .level = entry["level"].toInt()};
    if (const int card = hero["resId"].toInt()) {
        support.hero = Thing::hero(card, hero["cls"].toInt());
        support.object = hero["id"];
        support.heroLevel = hero["lv"].toInt();
        for (std::size_t i = 0; i < support.base.size(); ++i)
            support.base[i] = hero["base"][std::ptrdiff_t(i)].toDouble();
    }
    places_[number] = support;
}

// A list of three: the place, its level, and the gold that is left.
void Supporters::opened(const Value& reply) {
    // The list lies under the key "1" or is the reply itself. [3, 1, 500] opens place 3 at level 1
    // and sets the gold to 500; a place of 0 changes nothing.
    const Value told = reply["1"].size() > 1 ? reply["1"] : reply;
    if (!told[0].toInt()) return;
    set(told[0].toInt(), Value::object({{"level", told[1]}}));
    player().setMoney({.gold = told[2]});
}

void Supporters::changed(const Value& reply) {
    totals_ = reply["totalProArr"];
    const int number = reply["supportPos"].toInt();
    const auto place = places_.find(number);
    if (place == places_.end()) return;
    const int level = place->second.level;
    set(number, reply["roleCard"]);
    // set() has overwritten the level with the one from the card's record, which may lack it. If
    // that reads as 0, a place of level 5 gets max(0, 5) = 5 back.
    place->second.level = std::max(place->second.level, level);
}

void Supporters::raised(const Value& reply) {
    charms_ = reply["fu"].toInt();
    totals_ = reply["totalProArr"];
    if (const auto place = places_.find(reply["supportPos"].toInt()); place != places_.end())
        place->second.level = reply["level"].toInt();
}

int Supporters::count() const {
    return table("data_helper_helper").size();
}

Support Supporters::place(int number) const {
    const auto place = places_.find(number);
    return place == places_.end() ? Support{.number = number} : place->second;
}

Maybe<const Support> Supporters::of(int card) const {
    // Empty places have hero id 0, so a search for card 0 must find nobody. The pointer leads into
    // the map and is no longer valid once load() clears it.
    for (const auto& [number, place] : places_)
        if (place.hero.id == card && card) return &place;
    return nullptr;
}

List<long long> Supporters::totals() const {
    List<long long> all;
    for (const Value& total : totals_) all.push_back(total.toLong());
    return all;
}

#include "game/Furnace/Furnace.h"

#include "data/HeroCard.h"
#include "data/Player.h"
#include "data/Training.h"

namespace {

// Those that are missed least come first.
bool isLess(const Meltable& a, const Meltable& b) {
    if (a.star != b.star) return a.star < b.star;
    if (a.kind != ITEM_TYPE::xiake || (a.cls > 0 && a.cls == b.cls)) return a.level < b.level;
    if (a.cls > 0 || b.cls > 0) return a.cls < b.cls;
    const auto worth = [](const Meltable& hero) {
        return hero.level + hero.id + HeroCard(hero.id)["arr_zizhi"][0].toInt();
    };
    return worth(a) > worth(b);
}

}  // namespace

Meltable::Meltable(ITEM_TYPE which, const Value& entry) : Owned(which, entry) {
    object = entry["id"];
    if (which == ITEM_TYPE::cheats) star = row()["quality"].toInt();
}

List<Reward> Meltable::gives(Smelting way) const {
    return rewardsFrom(record[way == Smelting::Melt ? "rtn" : "rtnReborn"]);
}

bool Meltable::isPrecious() const {
    const int fewestStars = kind == ITEM_TYPE::xiake ? 3 : 5;
    return star >= fewestStars || cls > 0;
}

Owned Meltable::grown() const {
    const Maybe<const Belongings> all = player().belongings(kind);
    const Maybe<const Owned> own = all ? all->find(object) : nullptr;
    return own ? *own : *this;
}

void Furnace::load(const Value& reply) {
    for (int kind = 0; kind < kinds; ++kind) {
        auto& things = all_[std::size_t(kind)];
        things.clear();
        for (const Value& entry : reply[std::to_string(kind + 1)]) things.emplace_back(types[std::size_t(kind)], entry);
        if (types[std::size_t(kind)] != ITEM_TYPE::shizhuang) std::ranges::stable_sort(things, isLess);
    }
}

List<Meltable> Furnace::candidates(int kind, Smelting way) const {
    List<Meltable> things = all_[std::size_t(kind)];
    std::erase_if(things, [=](const Meltable& thing) { return !thing.mayBe(way); });
    return things;
}

List<Meltable> Furnace::spares(int kind) const {
    const List<Meltable> all = candidates(kind, Smelting::Melt);
    List<Meltable> things;
    List<ObjectId> gone;
    const bool heroes = types[std::size_t(kind)] == ITEM_TYPE::xiake;
    for (const Meltable& thing : all) {
        if (thing.isPrecious() || isMissed(thing.grown(), gone)) continue;
        if (heroes && thing.row()["autoadd"].toInt() != 1) continue;
        things.push_back(thing);
        gone.push_back(thing.object);
    }
    return things.empty() && !heroes ? all : things;
}

void Furnace::remove(int kind, const List<ObjectId>& objects) {
    std::erase_if(all_[std::size_t(kind)],
                  [&](const Meltable& thing) { return std::ranges::count(objects, thing.object) > 0; });
}

void Furnace::update(int kind, const ObjectId& object, const Value& entry) {
    for (Meltable& thing : all_[std::size_t(kind)])
        if (thing.object == object) thing = Meltable(thing.kind, thing.record.with(entry.entries()));
}

List<Reward> sumOf(const List<Meltable>& things, Smelting way) {
    List<Reward> all;
    for (const Meltable& thing : things) std::ranges::copy(thing.gives(way), std::back_inserter(all));
    List<Reward> sum = summed(all);
    std::ranges::stable_sort(sum, {}, &Reward::kind);
    return sum;
}

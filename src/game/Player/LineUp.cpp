#include "game/Player/LineUp.h"

namespace {

ITEM_TYPE kindIn(int slot) {
    if (slot == LineUp::Costume) return ITEM_TYPE::shizhuang;
    return slot < LineUp::Book ? ITEM_TYPE::zhuangbei : ITEM_TYPE::wuxue;
}

// The mark that elsewhere tells who wears a thing tells here whether there is a better one.
Worn worn(ITEM_TYPE kind, const Value& entry, const LineUpHero& by) {
    Worn thing{{kind, entry}, entry["cid"].toInt() == 1};
    thing.place = by.place;
    thing.wearer = by.id;
    if (kind == ITEM_TYPE::chongwu) thing.slot = LineUp::Pet;
    return thing;
}

LineUpHero fighter(const Value& reply, int index) {
    const Value entry = reply["1"][index];
    LineUpHero hero{{ITEM_TYPE::xiake, entry}, entry["pos"].toInt(), entry["levelLimit"].toInt()};
    hero.place = index + 1;
    hero.costume = entry["fashionId"].toInt();
    hero.called = entry["name"].toString();
    for (const Value& one : reply["2"][index]) hero.wears.push_back(worn(kindIn(one["subpos"].toInt()), one, hero));
    for (const auto& [key, kind] :
         {std::pair{"3", ITEM_TYPE::zhenqi}, {"6", ITEM_TYPE::chongwu}, {"7", ITEM_TYPE::cheats}})
        for (const Value& one : reply[key][index]) hero.wears.push_back(worn(kind, one, hero));
    for (const Value& one : reply["5"][index])
        if (const int slot = one["pos"].toInt(); slot >= 1 && slot <= int(hero.tempered.size()))
            hero.tempered[std::size_t(slot) - 1] = one["cls"].toInt();
    return hero;
}

}  // namespace

Maybe<const Worn> LineUpHero::worn(ITEM_TYPE which, int in) const {
    const auto found =
        std::ranges::find_if(wears, [=](const Worn& one) { return one.kind == which && one.slot == in; });
    return found == wears.end() ? nullptr : &*found;
}

List<Worn> LineUpHero::worn(ITEM_TYPE which) const {
    List<Worn> all;
    std::ranges::copy_if(wears, std::back_inserter(all), [=](const Worn& one) { return one.kind == which; });
    return all;
}

LineUp::LineUp(const Value& reply) : reply_(reply) {
    for (int i = 0; i < int(reply["1"].size()); ++i) fighters_.push_back(fighter(reply, i));
}

Maybe<const LineUpHero> LineUp::at(int place) const {
    return place < 1 || place > int(fighters_.size()) ? nullptr : &fighters_[std::size_t(place) - 1];
}

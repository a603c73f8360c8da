#include "game/Player/LineUp.h"

namespace {

ItemKind kindIn(int slot) {
    if (slot == LineUp::Costume) return ItemKind::Costume;
    return slot < LineUp::Book ? ItemKind::Equipment : ItemKind::Book;
}

// In line-ups, "cid" says whether the player has a better item. In other replies it is the wearer's card.
WornItem worn(ItemKind kind, const Json& entry, const LineUpHero& by) {
    WornItem thing{{kind, entry}, entry["cid"].toInt() == 1};
    thing.lineUpSlot = by.lineUpSlot;
    thing.wearerCardId = by.id;
    if (kind == ItemKind::Pet) thing.equipmentSlot = LineUp::Pet;
    return thing;
}

LineUpHero fighter(const Json& reply, int index) {
    const Json entry = reply["1"][index];
    LineUpHero hero{{ItemKind::Hero, entry}, entry["pos"].toInt(), entry["levelLimit"].toInt()};
    hero.lineUpSlot = index + 1;
    hero.costumeId = entry["fashionId"].toInt();
    hero.nameOverride = entry["name"].toString();
    for (const Json& one : reply["2"][index]) hero.wornItems.push_back(worn(kindIn(one["subpos"].toInt()), one, hero));
    for (const auto& [key, kind] : {std::pair{"3", ItemKind::Spirit}, {"6", ItemKind::Pet}, {"7", ItemKind::Manual}})
        for (const Json& one : reply[key][index]) hero.wornItems.push_back(worn(kind, one, hero));
    for (const Json& one : reply["5"][index])
        if (const int slot = one["pos"].toInt(); slot >= 1 && slot <= int(hero.temperingLevels.size()))
            hero.temperingLevels[std::size_t(slot) - 1] = one["cls"].toInt();
    return hero;
}

}  // namespace

CheckedPointer<const WornItem> LineUpHero::wornItem(ItemKind which, int in) const {
    const auto found = std::ranges::find_if(
        wornItems, [=](const WornItem& one) { return one.kind == which && one.equipmentSlot == in; });
    return found == wornItems.end() ? nullptr : &*found;
}

List<WornItem> LineUpHero::wornItem(ItemKind which) const {
    List<WornItem> all;
    std::ranges::copy_if(wornItems, std::back_inserter(all), [=](const WornItem& one) { return one.kind == which; });
    return all;
}

LineUp::LineUp(const Json& reply) : reply_(reply) {
    for (int i = 0; i < int(reply["1"].size()); ++i) heroes_.push_back(fighter(reply, i));
}

CheckedPointer<const LineUpHero> LineUp::heroAt(int slot) const {
    return slot < 1 || slot > int(heroes_.size()) ? nullptr : &heroes_[std::size_t(slot) - 1];
}

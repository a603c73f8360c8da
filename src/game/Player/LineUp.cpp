/*
 * Builds a line-up from a reply that keeps heroes, worn items and tempering levels in separate
 * lists, matched by the hero's position. `heroFrom` gathers what belongs to one position into a
 * `LineUpHero`, and the constructor repeats this for the entries of list "1". Lookups then work on
 * the finished heroes and no longer on the reply.
 */
#include "game/Player/LineUp.h"

namespace {

ItemKind itemKindIn(int slot) {
    // The costume has to be tested first, since its slot 16 would otherwise pass for a book.
    if (slot == LineUp::Costume) return ItemKind::Costume;
    return slot < LineUp::Book ? ItemKind::Equipment : ItemKind::Book;
}

// In line-ups, "cid" says whether the player has a better item. In other replies it is the wearer's card.
WornItem wornItemFrom(ItemKind kind, const Json& entry, const LineUpHero& wearer) {
    WornItem item{{kind, entry}, entry["cid"].toInt() == 1};
    item.lineUpSlotNumber = wearer.lineUpSlotNumber;
    item.wearerCardId = wearer.id;
    if (kind == ItemKind::Pet) item.wornOrFittingSlotNumber = LineUp::Pet;
    return item;
}

LineUpHero heroFrom(const Json& reply, int index) {
    const Json entry = reply["1"][index];
    LineUpHero hero{{ItemKind::Hero, entry}, entry["pos"].toInt(), entry["levelLimit"].toInt()};
    // Set before the items are read, because `wornItemFrom` copies it and the hero's id into them.
    hero.lineUpSlotNumber = index + 1;
    hero.costumeId = entry["fashionId"].toInt();
    hero.nameOverride = entry["name"].toString();
    for (const Json& record : reply["2"][index])
        hero.wornItems.push_back(wornItemFrom(itemKindIn(record["subpos"].toInt()), record, hero));
    for (const auto& [key, kind] : {std::pair{"3", ItemKind::Spirit}, {"6", ItemKind::Pet}, {"7", ItemKind::Manual}})
        for (const Json& record : reply[key][index]) hero.wornItems.push_back(wornItemFrom(kind, record, hero));
    // Slot 4 goes to index 3, and slots outside 1 to 4 are ignored.
    for (const Json& record : reply["5"][index])
        if (const int slot = record["pos"].toInt(); slot >= 1 && slot <= int(hero.temperingLevels.size()))
            hero.temperingLevels[std::size_t(slot) - 1] = record["cls"].toInt();
    return hero;
}

}  // namespace

CheckedPointer<const WornItem> LineUpHero::wornItem(ItemKind wantedKind, int slotNumberOnHero) const {
    const auto item = std::ranges::find_if(wornItems, [=](const WornItem& wornItem) {
        // The slot alone isn't enough, as a costume and a manual can share 16.
        return wornItem.kind == wantedKind && wornItem.wornOrFittingSlotNumber == slotNumberOnHero;
    });
    return item == wornItems.end() ? nullptr : &*item;
}

List<WornItem> LineUpHero::wornItemsOf(ItemKind wantedKind) const {
    List<WornItem> items;
    std::ranges::copy_if(wornItems, std::back_inserter(items),
                         [=](const WornItem& wornItem) { return wornItem.kind == wantedKind; });
    return items;
}

LineUp::LineUp(const Json& reply) : reply_(reply) {
    for (int i = 0; i < int(reply["1"].listSize()); ++i) heroes_.push_back(heroFrom(reply, i));
}

// With 6 heroes, slot 6 gives index 5, while 0 and 7 give null. The pointer leads into this
// line-up and must not outlive it.
CheckedPointer<const LineUpHero> LineUp::heroAt(int slotNumber) const {
    return slotNumber < 1 || slotNumber > int(heroes_.size()) ? nullptr : &heroes_[std::size_t(slotNumber) - 1];
}

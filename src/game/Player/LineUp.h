#pragma once
#include <array>
#include <string>

#include "data/ItemKind.h"
#include "data/OwnedItem.h"
#include "engine/List.h"

// An item that a hero of a line-up wears. Slots 1 to 4 are for equipment, 5 and 6 for books, 7 to 14 for spirits, 15
// for the pet and 16 to 18 for manuals. The costume also has slot 16.
struct WornItem : OwnedItem {
    // The player has a better item for this slot.
    bool isBetterItemOwned = false;
};

// A hero who fights.
struct LineUpHero : OwnedItem {
    int cell = 0;
    int maxLevel = 0;
    List<WornItem> wornItems;
    // There is one level for each equipment slot.
    std::array<int, 4> temperingLevels{};

    CheckedPointer<const WornItem> wornItem(ItemKind wantedKind, int slotNumberOnHero) const;
    List<WornItem> wornItemsOf(ItemKind wantedKind) const;
};

// The heroes who fight for a player and the items that they wear, from the reply to fmt/list.
class LineUp {
public:
    enum FirstSlot { Equipment = 1, Book = 5, Spirit = 7, Pet = 15, Costume = 16, Manual = 16 };

    LineUp() = default;
    explicit LineUp(const Json& reply);

    bool isLoaded() const { return !reply_.isNull(); }
    const List<LineUpHero>& heroes() const { return heroes_; }
    // Slots count from 1. Returns null for an empty one.
    CheckedPointer<const LineUpHero> heroAt(int slotNumber) const;
    const Json& reply() const { return reply_; }

private:
    Json reply_;
    List<LineUpHero> heroes_;
};

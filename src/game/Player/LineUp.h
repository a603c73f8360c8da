#pragma once
#include <array>
#include <string>

#include "data/ItemKind.h"
#include "data/OwnedItem.h"
#include "engine/List.h"

// Something that a hero of a line-up wears. The slots are 1 to 4 for equipment, 5 and 6 for books, 7 to 14 for spirits,
// 15 for the pet, 16 for the costume and 16 to 18 for manuals.
struct WornItem : OwnedItem {
    bool hasBetter = false;  // the player has something better for this slot
};

// One of the heroes who fight. His place is the one in the row of heads, from 1.
struct LineUpHero : OwnedItem {
    int cell = 0;  // where he stands in battle, from 1
    int maxLevel = 0;
    List<WornItem> wornItems;
    std::array<int, 4> temperingLevels{};  // how far, by slot of equipment from 1

    CheckedPointer<const WornItem> wornItem(ItemKind kind, int slot) const;
    List<WornItem> wornItem(ItemKind kind) const;
};

// Who fights for somebody, and what they wear, as fmt/list tells it: of the player or of anybody else.
class LineUp {
public:
    enum FirstSlot { Equipment = 1, Book = 5, Spirit = 7, Pet = 15, Costume = 16, Manual = 16 };

    LineUp() = default;
    explicit LineUp(const Json& reply);

    bool isLoaded() const { return !reply_.isNull(); }
    const List<LineUpHero>& heroes() const { return heroes_; }        // by place
    CheckedPointer<const LineUpHero> heroAt(int slot) const;          // from 1; nothing where nobody is
    std::string guildName() const { return reply_["4"].toString(); }  // of another player; "" without one
    const Json& reply() const { return reply_; }

private:
    Json reply_;
    List<LineUpHero> heroes_;
};

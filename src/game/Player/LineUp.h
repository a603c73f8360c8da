#pragma once
#include <array>
#include <string>

#include "data/Kinds.h"
#include "data/Owned.h"
#include "engine/List.h"

// Something that a hero of a line-up wears. The slots are 1 to 4 for equipment, 5 and 6 for books, 7 to 14 for spirits,
// 15 for the pet, 16 for the costume and 16 to 18 for manuals.
struct Worn : Owned {
    bool better = false;  // the player has something better for this slot
};

// One of the heroes who fight. His place is the one in the row of heads, from 1.
struct LineUpHero : Owned {
    int cell = 0;  // where he stands in battle, from 1
    int levelLimit = 0;
    List<Worn> wears;
    std::array<int, 4> tempered{};  // how far, by slot of equipment from 1

    Maybe<const Worn> worn(ITEM_TYPE kind, int slot) const;
    List<Worn> worn(ITEM_TYPE kind) const;
};

// Who fights for somebody, and what they wear, as fmt/list tells it: of the player or of anybody else.
class LineUp {
public:
    enum Slot { Equipment = 1, Book = 5, Spirit = 7, Pet = 15, Costume = 16, Manual = 16 };

    LineUp() = default;
    explicit LineUp(const Value& reply);

    bool known() const { return !reply_.isNull(); }
    const List<LineUpHero>& fighters() const { return fighters_; }  // by place
    Maybe<const LineUpHero> at(int place) const;                    // from 1; nothing where nobody is
    std::string guild() const { return reply_["4"].toString(); }    // of another player; "" without one
    const Value& reply() const { return reply_; }

private:
    Value reply_;
    List<LineUpHero> fighters_;
};

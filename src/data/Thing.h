#pragma once
#include <string>

#include "data/Kinds.h"
#include "data/Value.h"
#include "engine/Element.h"

// Anything that can be owned, won, bought or looked at: its kind, and its number in the table of that kind. An unknown
// number has a placeholder's name and picture, so nobody needs to ask first. Cards 1 and 2 are the player's own figure
// and show the player's name.
struct Thing {
    static constexpr int asWorn = -1;

    ITEM_TYPE kind = ITEM_TYPE::daoju;
    int id = 0;
    int star = 0;             // its quality, where a record says so; 0: as the table says
    int cls = asWorn;         // of a hero, from 0; asWorn: the player's own for the own figure, 0 for all others
    int costume = asWorn;     // of the own figure; 0: none. For the figure of somebody else always say which
    std::string called = {};  // where a record gives it a name of its own, as that of another player's figure

    static Thing item(int id);  // of the item table, which knows the kind
    static Thing hero(int card, int cls = asWorn) { return {.kind = ITEM_TYPE::xiake, .id = card, .cls = cls}; }

    bool isOwnFigure() const;  // of a player, himself or herself
    Value row() const;
    std::string name() const;
    std::string describe() const;
    int quality() const;  // 1 to 6
    Ink color() const;    // of its name

    // Names of its pictures.
    std::string icon() const;
    std::string large() const;  // heroes and costumes: the whole figure
    std::string half() const;   // heroes and costumes only: down to the waist
    std::string job() const;    // heroes only: the mark of what they are good at

    friend bool operator==(const Thing&, const Thing&) = default;
};

Ink qualityColor(int quality);

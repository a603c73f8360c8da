#pragma once
#include <string>

#include "data/ItemKind.h"
#include "data/Json.h"
#include "engine/LayoutElement.h"

// Anything that can be owned, won, bought or looked at: its kind, and its number in the table of that kind. An unknown
// number has a placeholder's name and picture, so nobody needs to ask first. Cards 1 and 2 are the player's own figure
// and show the player's name.
struct Item {
    static constexpr int sameAsPlayer = -1;

    ItemKind kind = ItemKind::Prop;
    int id = 0;
    int qualityOverride = 0;        // its quality, where a record says so; 0: as the table says
    int rank = sameAsPlayer;        // of a hero, from 0; asWorn: the player's own for the own figure, 0 for all others
    int costumeId = sameAsPlayer;   // of the own figure; 0: none. For the figure of somebody else always say which
    std::string nameOverride = {};  // where a record gives it a name of its own, as that of another player's figure

    static Item byId(int itemId);  // of the item table, which knows the kind
    static Item hero(int cardId, int rank = sameAsPlayer) {
        return {.kind = ItemKind::Hero, .id = cardId, .rank = rank};
    }

    bool isPlayerCharacter() const;  // of a player, himself or herself
    Json row() const;
    std::string name() const;
    std::string description() const;
    int quality() const;          // 1 to 6
    AdaptiveColor color() const;  // of its name

    // Names of its pictures.
    std::string iconName() const;
    std::string largePictureName() const;  // heroes and costumes: the whole figure
    std::string halfPictureName() const;   // heroes and costumes only: down to the waist
    std::string jobIconName() const;       // heroes only: the mark of what they are good at

    friend bool operator==(const Item&, const Item&) = default;
};

AdaptiveColor qualityColor(int quality);

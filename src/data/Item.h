#pragma once
#include <string>

#include "data/ItemKind.h"
#include "data/Json.h"
#include "engine/Palette.h"

// Anything that can be owned, won, bought or looked at, heroes included: a kind, and a row of the table for that kind.
// An item with an unknown id has the name and picture of a placeholder. The cards 1 and 2 are player characters, a man
// and a woman, and have the player's name.
struct Item {
    static constexpr int playerCharacterValueOrZero = -1;

    ItemKind kind = ItemKind::Prop;
    int id = 0;
    int qualityOverride = 0;  // It replaces the quality from the table unless it is 0.
    // Only heroes have a rank. `playerCharacterValueOrZero` means the player's rank for player characters, and 0 for
    // other heroes.
    int rank = playerCharacterValueOrZero;
    // Only player characters wear a costume; 0 is none. Set this for the characters of other players.
    int costumeId = playerCharacterValueOrZero;
    std::string nameOverride = {};  // for example the name of another player

    // Finds the kind in the item table. Heroes, pets and manuals have tables of their own.
    static Item fromItemTable(int itemId);
    static Item hero(int cardId, int rank = playerCharacterValueOrZero) {
        return {.kind = ItemKind::Hero, .id = cardId, .rank = rank};
    }

    bool isAnyPlayersCharacter() const;
    Json row() const;
    std::string name() const;
    std::string description() const;
    int quality() const;          // from 1 to 6
    AdaptiveColor color() const;  // for the name

    std::string iconName() const;
    std::string largePictureName() const;       // Heroes and costumes show the whole figure.
    std::string halfLengthPictureName() const;  // Only heroes and costumes have one.
    std::string jobIconName() const;            // Only heroes have one.

    friend bool operator==(const Item&, const Item&) = default;
};

AdaptiveColor qualityColor(int quality);

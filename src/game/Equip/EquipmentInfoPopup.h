#pragma once
#include <optional>

#include "data/Feature.h"
#include "game/Player/LineUp.h"
#include "ui/Popup.h"

// All about a piece of equipment: what it gives, what strengthening, tempering and reforging have added, and its suit.
// From here the player's own gets better, or leaves its place.
class EquipmentInfoPopup : public Popup {
public:
    struct Options {
        OwnedItem piece;
        std::optional<LineUpHero> wearer = {};  // as his line-up has him
        int ownerLevel = 0;                     // the level of another player, whose it is: to be looked at
        std::function<void()> onReplace = {};   // to another one for its place; then it can also be taken off
        std::function<void()> onChanged = {};   // it is better now, or no longer worn
    };
    explicit EquipmentInfoPopup(Options options);

private:
    bool isWearerKnown() const;
    void showPiece();
    void takeOff();
    template <class Box>
    void openImprovement(Feature feature);

    Options options_;
};

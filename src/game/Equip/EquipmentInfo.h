#pragma once
#include <optional>

#include "data/Features.h"
#include "game/Player/LineUp.h"
#include "ui/Popup.h"

// All about a piece of equipment: what it gives, what strengthening, tempering and reforging have added, and its suit.
// From here the player's own gets better, or leaves its place.
class EquipmentInfo : public Popup {
public:
    struct Options {
        Owned piece;
        std::optional<LineUpHero> wearer = {};  // as his line-up has him
        int owner = 0;                          // the level of another player, whose it is: to be looked at
        std::function<void()> change = {};      // to another one for its place; then it can also be taken off
        std::function<void()> changed = {};     // it is better now, or no longer worn
    };
    explicit EquipmentInfo(Options options);

private:
    bool isWearerKnown() const;
    void fill();
    void takeOff();
    template <class Box>
    void improve(OPENCHECK_TYPE feature);

    Options options_;
};

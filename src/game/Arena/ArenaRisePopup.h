#pragma once
#include "ui/Popup.h"

// The player has a better place in the arena. Touching anything closes it.
class ArenaRisePopup : public Popup {
public:
    struct Options {
        int position, positionsGained;  // by so many places
        int goldGained;                 // that a new best place has brought; 0: it is none
        int bestPosition;
    };
    explicit ArenaRisePopup(const Options& options);
    void touchEnded(const Touch&) override { close(); }
};

#pragma once
#include "ui/Popup.h"

// Announces that the player has reached a better position in the arena. Any touch closes it.
class ArenaRisePopup : public Popup {
public:
    struct Options {
        int newPosition, positionsGained;
        // This is the reward for a new best position, or 0 if the position was reached before.
        int rewardGoldIfNewBest;
        int bestPositionEver;
    };
    explicit ArenaRisePopup(const Options& options);
    void touchEnded(const Touch&) override { close(); }
};

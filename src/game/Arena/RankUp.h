#pragma once
#include "ui/Popup.h"

// The player has a better place in the arena. Touching anything closes it.
class RankUp : public Popup {
public:
    struct Options {
        int rank, risen;  // by so many places
        int gold;         // that a new best place has brought; 0: it is none
        int best;
    };
    explicit RankUp(const Options& options);
    void touchEnded(const Touch&) override { close(); }
};

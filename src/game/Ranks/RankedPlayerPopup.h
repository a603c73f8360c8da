#pragma once
#include "game/Contest/Contestant.h"
#include "ui/Popup.h"

// Somebody from a leaderboard: his line-up can be looked at, and his friendship asked for.
class RankedPlayerPopup : public Popup {
public:
    struct Options {
        Contestant contestant;
    };
    explicit RankedPlayerPopup(const Options& options);
};

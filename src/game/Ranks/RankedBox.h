#pragma once
#include "game/Contest/PlayerRow.h"
#include "ui/Popup.h"

// Somebody from a leaderboard: his line-up can be looked at, and his friendship asked for.
class RankedBox : public Popup {
public:
    struct Options {
        PlayerRow who;
    };
    explicit RankedBox(const Options& options);
};

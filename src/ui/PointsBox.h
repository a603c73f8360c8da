#pragma once

#include "data/Reward.h"
#include "engine/List.h"
#include "ui/Popup.h"

// A chest that opens for so many points, and what is in it.
class PointsBox : public Popup {
public:
    struct Options {
        std::string title = {};
        int needed = 0, points = 0;  // the player has
        bool taken = false;          // already
        List<Reward> things = {};
        Handler take = {};
    };
    explicit PointsBox(Options options);
};

#pragma once

#include "data/ItemStack.h"
#include "engine/List.h"
#include "ui/Popup.h"

// A chest that opens for so many points, and what is in it.
class PointsChestPopup : public Popup {
public:
    struct Options {
        std::string title = {};
        int neededPoints = 0, ownedPoints = 0;  // the player has
        bool isTaken = false;                   // already
        List<ItemStack> items = {};
        Handler onTake = {};
    };
    explicit PointsChestPopup(Options options);
};

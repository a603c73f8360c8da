#pragma once

#include "data/ItemStack.h"
#include "engine/List.h"
#include "ui/Popup.h"

// Shows the content of a chest that can be opened with enough points.
class PointsChestPopup : public Popup {
public:
    struct Options {
        std::string title = {};
        int neededPoints = 0, ownedPoints = 0;
        bool isClaimed = false;
        List<ItemStack> items = {};
        Handler onClaim = {};
    };
    explicit PointsChestPopup(Options options);
};

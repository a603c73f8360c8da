#pragma once
#include "ui/Popup.h"

// Where the points of the wheel are exchanged for rare things. Of each there are only so many for a player, and for all
// of them.
class BlackMarket : public Popup {
public:
    struct Options {};
    explicit BlackMarket(const Options& options);
};

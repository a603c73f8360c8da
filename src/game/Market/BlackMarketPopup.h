#pragma once
#include "engine/Lifetime.h"
#include "ui/Popup.h"

class ShopPage;

// Where the points of the wheel are exchanged for rare things. Of each there are only so many for a player, and for all
// of them.
class BlackMarketPopup : public Popup {
public:
    struct Options {};
    explicit BlackMarketPopup(const Options& options);

private:
    void refetchAfter(double seconds);

    WeakRef<ShopPage> shop_;
    TaskHandle goodsTimer_;  // waits until the goods change
};

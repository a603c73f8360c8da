#pragma once
#include "engine/Lifetime.h"
#include "ui/Popup.h"

class ShopPage;

// A shop for rare items that cost points from `PalaceWheelPage`. Each offer is limited for the player and for all
// players together.
class BlackMarketPopup : public Popup {
public:
    BlackMarketPopup();

private:
    void refetchAfter(double secondsOrZeroForNever);

    WeakRef<ShopPage> embeddedShopPage_;
    TaskHandle refetchTimer_;
};

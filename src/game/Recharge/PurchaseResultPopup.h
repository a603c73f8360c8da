#pragma once
#include "ui/Popup.h"

// Shows how much gold a payment has brought.
class PurchaseResultPopup : public Popup {
public:
    struct Options {
        long long gold;
        long long bonusGold = 0;
        // The first purchase of each pack has a larger bonus.
        bool isFirstPurchaseOfPack = false;
        bool isMonthCard = false;
    };
    explicit PurchaseResultPopup(const Options& options);
};

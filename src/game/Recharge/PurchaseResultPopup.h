#pragma once
#include "ui/Popup.h"

// What a payment has brought.
class PurchaseResultPopup : public Popup {
public:
    struct Options {
        long long gold;                // that was bought,
        long long bonusGold = 0;       // and what came on top of it,
        bool isFirstPurchase = false;  // since it was the first of its kind
        bool isMonthCard = false;
    };
    explicit PurchaseResultPopup(const Options& options);
};

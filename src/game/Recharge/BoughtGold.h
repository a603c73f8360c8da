#pragma once
#include "ui/Popup.h"

// What a payment has brought.
class BoughtGold : public Popup {
public:
    struct Options {
        long long gold;      // that was bought,
        long long more = 0;  // and what came on top of it,
        bool first = false;  // since it was the first of its kind
        bool monthCard = false;
    };
    explicit BoughtGold(const Options& options);
};

#pragma once
#include "ui/ActivityCountdown.h"
#include "ui/Page.h"

enum class Currency;

// A shop that is open while an activity runs. Its offers cost gold, or points from activities.
class ActivityShopPage : public Page {
public:
    ActivityShopPage(Size size, Currency currency);

private:
    void showPeriod(const Json& reply);

    ActivityCountdown endCountdown_;
};

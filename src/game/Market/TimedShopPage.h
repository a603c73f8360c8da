#pragma once
#include "ui/ActivityPeriod.h"
#include "ui/Page.h"

enum class Currency;

// A shop that is open while an activity runs. Its offers cost gold, or points from activities.
class TimedShopPage : public Page {
public:
    TimedShopPage(Size size, Currency currency);

private:
    void showPeriod(const Json& reply);

    ActivityPeriod period_;
};

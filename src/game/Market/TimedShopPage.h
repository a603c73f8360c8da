#pragma once
#include "ui/ActivityPeriod.h"
#include "ui/Page.h"

enum class Currency;

// What is sold while an activity runs, for gold or for the points that activities bring.
class TimedShopPage : public Page {
public:
    TimedShopPage(Size size, Currency currency);

private:
    void showPeriod(const Json& reply);

    ActivityPeriod period_;
};

#pragma once
#include "ui/Page.h"
#include "ui/Period.h"

enum class Currency;

// What is sold while an activity runs, for gold or for the points that activities bring.
class TimedShop : public Page {
public:
    TimedShop(Size size, Currency takes);

private:
    void showTimes(const Value& reply);

    Period period_;
};

#pragma once
#include <string>

#include "engine/Scope.h"
#include "ui/Ui.h"

// The bar at the lower edge of a screen while things are being chosen to be sold: how many there are, and what they
// bring.
class SellBar : public Widget {
public:
    struct Options {
        std::string chosen = "@Selected", price = "@TotalSell";  // titles of the two figures
        std::string coin = "coin/silver";                        // "": none
        Handler sell;
    };
    explicit SellBar(Options options);
    void show(long long chosen, long long price);

private:
    Ui ui_;
};

#pragma once
#include "engine/Life.h"
#include "ui/Popup.h"

class ShopPage;

// Where the points of the wheel are exchanged for rare things. Of each there are only so many for a player, and for all
// of them.
class BlackMarket : public Popup {
public:
    struct Options {};
    explicit BlackMarket(const Options& options);

private:
    void renewAfter(double seconds);

    Ref<ShopPage> shop_;
    Running nextGoods_;  // waits until the goods change
};

#pragma once
#include <optional>

#include "engine/Node.h"
#include "ui/Page.h"

class ShopPage;

// A lot of wares, for jade, silver or gold. It is changed for another one where the player wants it: for nothing every
// few hours, for a token, or for gold.
class MysteryShop : public Page {
public:
    explicit MysteryShop(Size size);
    void refetch() override;

private:
    enum RefreshCost { Nothing, Free, Token, Gold };  // for the next lot, as the servers number it

    void load(const Json& reply);
    void show();
    void startFreeCountdown(const Json& seconds);
    void refreshOffers();

    WeakRef<ShopPage> shop_;
    RefreshCost refreshCost_ = Nothing;
    int freeRefreshCount_ = 0, maxFreeRefreshes_ = 0;  // free changes or tokens
    int refreshPriceGold_ = 0;
    std::optional<int> remainingGoldRefreshes_;  // nothing: the servers have not told
};

#pragma once
#include <optional>

#include "engine/Node.h"
#include "ui/Page.h"

class ShopPage;

// Sells random items for jade, silver or gold. The player can replace the offers: for free every few hours, for a
// token, or for gold.
class MysteryShopPage : public Page {
public:
    explicit MysteryShopPage(Size size);
    void refetch() override;

private:
    // What the next refresh takes. The server uses these numbers.
    enum RefreshCost { Unknown, Free, Token, Gold };

    void load(const Json& reply);
    void showRefreshPrice();
    void startFreeRefreshCountdown(const Json& seconds);
    void confirmRefresh();

    WeakRef<ShopPage> shop_;
    RefreshCost refreshCost_ = Unknown;
    // The count holds tokens instead while `refreshCost_` is `Token`.
    int freeRefreshOrTokenCount_ = 0, maxFreeRefreshes_ = 0;
    int refreshPriceGold_ = 0;
    // Empty if the server has sent no limit.
    std::optional<int> remainingGoldRefreshes_;
};

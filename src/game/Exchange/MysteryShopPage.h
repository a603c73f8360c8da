#pragma once
#include <optional>

#include "engine/Node.h"
#include "ui/Page.h"

class ShopPage;

// Sells random items for jade, silver or gold. A reroll replaces the offers with new ones: for free every few hours,
// for a token, or for gold.
class MysteryShopPage : public Page {
public:
    explicit MysteryShopPage(Size size);
    void refetch() override;

private:
    // What the next reroll costs. The server uses these numbers.
    enum RerollCost { Unknown, Free, Token, Gold };

    void loadAndShowRerollState(const Json& reply);
    void showRerollPrice();
    void startFreeRerollCountdown(const Json& seconds);
    void confirmReroll();

    WeakRef<ShopPage> embeddedShopPage_;
    RerollCost rerollCost_ = Unknown;
    // The count holds tokens instead while `rerollCost_` is `Token`.
    int freeRerollOrTokenCount_ = 0, maxFreeRerolls_ = 0;
    int rerollPriceGold_ = 0;
    // Empty if the server has sent no limit.
    std::optional<int> remainingGoldRerolls_;
};

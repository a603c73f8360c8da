#pragma once
#include "game/Core/RealMoneyPurchases.h"

inline constexpr int monthCardStillValidError = 1800;

// These functions are called while the game server is asked about an order.
struct PaymentStatusCallbacks {
    // This is called after each reply until the order is paid.
    std::function<void()> onEachUnpaidReply = {};
    // This is called once instead of the usual toast, so it has to show what was bought.
    std::function<void()> onPaidInsteadOfToast = {};
};

// Buys a product with real money. The game server is asked about the order until the payment has succeeded or failed,
// and the player is told the result. The purchase also counts if `owner` ends before that.
void buyWithRealMoney(Scope& owner, const Product& orderedProduct, const PaymentStatusCallbacks& callbacks);

// Celebrates the next VIP level, on whichever screen the player is by then.
void enableVipCelebrations();
// The VIP level may have risen while the player was logged out.
bool hasUncelebratedVipLevel();
// The celebration waits until the returned pointer is released. Popups that still have to show a purchase hold it.
std::shared_ptr<void> delayVipCelebration();

#pragma once
#include "game/Core/Purchases.h"

// What becomes of an order, as the game server tells it.
struct PaymentCallbacks {
    std::function<void()> onReply = {};  // after each of its answers until then
    std::function<void()> onPaid = {};   // once; it shows what came. Open screens renew themselves
};

// Buys something with real money. The game server is asked for the order until it knows how it went, and the player
// reads that. When the screen that asks is gone, the things come all the same.
void buyWithRealMoney(Scope& owner, const Product& goods, const PaymentCallbacks& callbacks);

// A payment is on its way: the VIP level that comes with it is celebrated, wherever the player is by then.
void watchForVipLevel();
bool hasUnannouncedVipLevel();                // one that came while he was away
std::shared_ptr<void> delayVipCelebration();  // but not while somebody holds this, who has yet to show what was bought

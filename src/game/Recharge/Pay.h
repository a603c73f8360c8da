#pragma once
#include "game/Core/Purchases.h"

// What becomes of an order, as the game server tells it.
struct Payment {
    std::function<void()> told = {};  // after each of its answers: money, VIP level and offers may be others now
    std::function<void()> paid = {};  // once; it shows what came
};

// Buys something with real money. The game server is asked for the order until it knows how it went, and the player
// reads that. When the screen that asks is gone, the things come all the same.
void payFor(Scope& asking, const Goods& goods, const Payment& payment);

// Posted when a payment has arrived of which no screen was waiting to hear any more.
inline constexpr const char* paymentArrived = "payment.arrived";

// A payment is on its way: the VIP level that comes with it is celebrated, wherever the player is by then.
void expectVip();

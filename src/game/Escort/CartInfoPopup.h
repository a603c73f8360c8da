#pragma once
#include <functional>

#include "game/Contest/Duel.h"
#include "game/Escort/Escort.h"
#include "ui/Popup.h"

// Shows the owner, the line-up and the load of a cart. Other players' carts can be robbed.
class CartInfoPopup : public Popup {
public:
    struct Options {
        Cart cart;
        Json cartInfoReply;
        // How many carts the player may still rob today; null if that is unknown.
        Json remainingRobberiesToday = {};
        // Called when the server answers that the cart has already arrived.
        std::function<void()> onCartGone;
    };
    explicit CartInfoPopup(Options options);

private:
    void startRobbery();
    void showDuelOrRefusal(const Json& reply);

    const Options options_;
    int timesRobbed_;
};

// `replyWithOpponent` is the server's reply to a robbery, with the opponent's name and power added as "extra-enemy".
Duel robberyDuelFrom(const Json& replyWithOpponent);

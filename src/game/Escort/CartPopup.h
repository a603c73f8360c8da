#pragma once
#include <functional>

#include "game/Contest/DuelReplay.h"
#include "game/Escort/Escort.h"
#include "ui/Popup.h"

// Whose cart it is, who guards it and what it carries. Those of others can be robbed.
class CartPopup : public Popup {
public:
    struct Options {
        Cart cart;
        Json reply;
        Json remainingRobberies = {};  // today; nothing: that is not known
        std::function<void()> onGone;  // it is no longer on the road
    };
    explicit CartPopup(Options options);

private:
    void startRobbery();
    void showRobbery(const Json& reply);

    const Options options_;
    int remainingRobberies_;
};

DuelReplay robberyDuelFrom(const Json& reply);  // with whom it was under "extra-enemy"

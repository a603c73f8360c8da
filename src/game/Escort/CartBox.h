#pragma once
#include <functional>

#include "game/Contest/Duel.h"
#include "game/Escort/Escort.h"
#include "ui/Popup.h"

// Whose cart it is, who guards it and what it carries. Those of others can be robbed.
class CartBox : public Popup {
public:
    struct Options {
        Cart cart;
        Value reply;
        Value robberiesLeft = {};    // today; nothing: that is not known
        std::function<void()> gone;  // it is no longer on the road
    };
    explicit CartBox(Options options);

private:
    void rob();
    void robbed(const Value& reply);

    const Options options_;
    int robberies_;
};

Duel robberyFrom(const Value& reply);  // with whom it was under "extra-enemy"

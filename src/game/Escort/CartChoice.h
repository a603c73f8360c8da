#pragma once
#include <functional>

#include "game/Escort/Escort.h"
#include "ui/Popup.h"

// The cart for the next escort: drawn, the better the more it pays, or the best one called for gold.
class CartChoice : public Popup {
public:
    struct Options {
        std::function<void(const Cart& cart)> started;
    };
    explicit CartChoice(Options options);

private:
    void renew() override;
    void load(const Value& reply);
    void mark(int quality);
    void showPrice();
    void allow(bool now);
    Hold busy();
    bool mayCall() const;
    void call(int how);
    void came(int how, const Value& reply);
    void start();
    bool isNewDay(const Value& reply);

    const Options options_;
    int quality_ = 0, draws_ = 0, escorts_ = 0;
    bool paysMore_ = false;  // at this hour
    Running nextHour_;
};

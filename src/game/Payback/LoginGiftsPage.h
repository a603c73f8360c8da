#pragma once
#include "game/Gift/GiftList.h"
#include "ui/Page.h"

// Gifts for the days on which the player has come while the activity runs.
class LoginGiftsPage : public Page {
public:
    LoginGiftsPage(Size size, const Value& gifts);
    void renew() override;

private:
    void show(const Value& reply);

    const Value days_;  // what each brings
    GiftList gifts_;
    bool shown_ = false;
};

#pragma once
#include "game/Gift/GiftPage.h"

// Gifts for the days on which the player has come while the activity runs.
class LoginGiftsPage : public GiftPage {
public:
    LoginGiftsPage(Size size, const Value& gifts);

private:
    std::vector<Gift> read(const Value& status) override;

    const Value days_;  // what each brings
};

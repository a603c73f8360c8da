#pragma once
#include "engine/List.h"
#include "game/Gift/GiftPage.h"

// Gifts for the days on which the player has come while the activity runs.
class LoginGiftsPage : public GiftPage {
public:
    LoginGiftsPage(Size size, const Value& gifts);

private:
    List<Gift> read(const Value& status) override;

    const Value days_;  // what each brings
};

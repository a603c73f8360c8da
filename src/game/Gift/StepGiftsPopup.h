#pragma once
#include "game/Gift/GiftList.h"
#include "ui/Popup.h"

class Navigator;
struct StepGiftKind;

// Gifts one after the other: for the days of signing in, for a server's first days, for the player's levels.
class StepGiftsPopup : public Popup {
public:
    struct Options {
        const StepGiftKind& kind;
        Json reply;
    };
    explicit StepGiftsPopup(Options options);
    void refetch() override;

private:
    void load(const Json& reply);
    void takeGift(const Gift& gift, ClaimOptions options);

    const StepGiftKind& kind_;
    FullBags fullBags_;
    GiftList giftList_;
};

void addStepGifts(Navigator& navigator);

#pragma once
#include "game/Gift/GiftList.h"
#include "ui/Popup.h"

class Navigator;
struct StepGiftKind;

// Gifts one after the other: for the days of signing in, for a server's first days, for the player's levels.
class StepGifts : public Popup {
public:
    struct Options {
        const StepGiftKind& kind;
        Value reply;
    };
    explicit StepGifts(Options options);
    void renew() override;

private:
    void load(const Value& reply);
    void take(const Gift& gift, Claim how);

    const StepGiftKind& kind_;
    FullBags fullBags_;
    GiftList gifts_;
};

void addStepGifts(Navigator& navigator);

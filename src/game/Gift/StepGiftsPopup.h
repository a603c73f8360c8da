#pragma once
#include "game/Gift/GiftList.h"
#include "ui/Popup.h"

class Navigator;
struct StepGiftKind;

// Gifts for consecutive steps: for signing in each day, for the first days of a server, or for the player's levels.
class StepGiftsPopup : public Popup {
public:
    struct Options {
        const StepGiftKind& kind;
        Json reply;
    };
    explicit StepGiftsPopup(Options options);
    void refetch() override;

private:
    void loadAndShow(const Json& reply);
    void claim(const Gift& gift, ClaimOptions options);

    const StepGiftKind& kind_;
    FullBagsReport fullBags_;
    GiftList giftList_;
};

void registerStepGifts(Navigator& navigator);

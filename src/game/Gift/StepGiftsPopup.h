#pragma once
#include "game/Gift/GiftList.h"
#include "ui/Popup.h"

class Navigator;
struct StepGiftKind;

// Gifts for consecutive steps: for signing in each day, for the first days of a server, or for the player's levels.
class StepGiftsPopup : public Popup {
public:
    StepGiftsPopup(const StepGiftKind& kind, const Json& reply);
    void refetch() override;

private:
    void loadAndShow(const Json& reply);
    void claim(const Gift& gift, ClaimOptions options);

    const StepGiftKind& kind_;
    FullBagsReport fullBags_;
    GiftList giftList_;
};

void registerStepGifts(Navigator& navigator);

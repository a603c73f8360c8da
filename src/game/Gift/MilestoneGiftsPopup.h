#pragma once
#include "game/Gift/GiftList.h"
#include "ui/Popup.h"

class Navigator;
struct MilestoneGiftKind;

// Gifts for reaching milestones: for signing in each day, for the first days of a server, or for the player's levels.
class MilestoneGiftsPopup : public Popup {
public:
    MilestoneGiftsPopup(const MilestoneGiftKind& kind, const Json& reply);
    void refetch() override;

private:
    void loadAndShow(const Json& reply);
    void claim(const Gift& gift, ClaimOptions options);

    const MilestoneGiftKind& kind_;
    FullBagsReport fullBags_;
    GiftList giftList_;
};

void registerMilestoneGifts(Navigator& navigator);

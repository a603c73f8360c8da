#pragma once
#include "engine/List.h"
#include "game/Gift/ClaimGift.h"
#include "ui/Popup.h"

class Navigator;

// A gift for the time that the player is online; each one takes longer than the one before.
class OnlineGiftPopup : public Popup {
public:
    // `reply` answers `request::onlineGiftState`.
    explicit OnlineGiftPopup(const Json& reply);

private:
    void startClaimCountdown();
    void claimAndClose();

    const List<ItemStack> items_;
    FullBagsReport fullBags_;
};

void registerOnlineGift(Navigator& navigator);

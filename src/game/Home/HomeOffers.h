#pragma once
#include "engine/List.h"
#include "ui/UiController.h"

// The buttons for gifts, carnivals and shops on the home screen. A button is visible while the server offers its
// activity, and draws attention when there is something to claim.
class HomeOffers : public Widget, public UiController {
public:
    explicit HomeOffers(float height, bool isOnOldHomeScreen = false);
    void refetchRedPacketRounds();

private:
    void refreshButtons();
    void showFestivalName();
    void refreshCarnivalShopButtons();
    void refreshOnlineGiftButton();
    void refreshRedPacketButton();
    void claimRedPacket();

    const bool isOnOldHomeScreen_;
    Node& buttonGrid_;
    // The server's list of shops, as JSON text, from which `carnivalShopButtons_` were made.
    std::string shownCarnivalShops_;
    List<WeakRef<Node>> carnivalShopButtons_;
};

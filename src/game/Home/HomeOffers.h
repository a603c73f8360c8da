#pragma once
#include "engine/List.h"
#include "ui/Screen.h"

// The buttons for gifts, carnivals and shops on the home screen. A button is visible while the server offers its
// activity, and draws attention when there is something to claim.
class HomeOffers : public Widget, public Screen {
public:
    explicit HomeOffers(float height, bool usesOldForm = false);
    void refetchRedPacketRounds();

private:
    void refreshButtons();
    void showFestivalName();
    void showCarnivalShops();
    void showOnlineReward();
    void showRedPacket();
    void claimRedPacket();

    const bool usesOldForm_;
    Node& buttonGrid_;
    // The server's list of shops, as JSON text, from which `shopButtons_` were made.
    std::string shownCarnivalShops_;
    List<WeakRef<Node>> shopButtons_;
};

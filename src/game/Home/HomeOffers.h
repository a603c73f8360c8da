#pragma once
#include "engine/List.h"
#include "ui/Screen.h"

// What the game offers today: gifts, carnivals, shops. Each is there as long as the server has it for the player, and
// beckons when there is something to take.
class HomeOffers : public Widget, public Screen {
public:
    explicit HomeOffers(float height, bool usesOldForm = false);  // older: without what came later
    void fetchRedPacket();

private:
    void showAvailable();
    void showFestivalName();
    void showCarnivalShops();
    void showOnlineReward();
    void showRedPacket();
    void claimRedPacket();

    const bool usesOldForm_;
    Node& buttonRow_;
    std::string shownCarnivalShops_;  // that are shown
    List<WeakRef<Node>> shopButtons_;
};

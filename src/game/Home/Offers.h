#pragma once
#include "engine/List.h"
#include "ui/Screen.h"

// What the game offers today: gifts, carnivals, shops. Each is there as long as the server has it for the player, and
// beckons when there is something to take.
class Offers : public Widget, public Screen {
public:
    explicit Offers(float height, bool older = false);  // older: without what came later
    void askForRedPacket();

private:
    void show();
    void nameFestival();
    void showCarnivalShops();
    void showOnlineReward();
    void showRedPacket();
    void takeRedPacket();

    const bool older_;
    Node& all_;
    std::string carnivalShops_;  // that are shown
    List<Ref<Node>> shopButtons_;
};

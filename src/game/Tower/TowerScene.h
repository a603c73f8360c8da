#pragma once
#include "engine/ScrollView.h"
#include "game/Core/BaseScene.h"
#include "game/Tower/Tower.h"

class Navigator;

// A mountain of fifteen floors that is climbed from below: who holds each, the chests on the way, and the player.
class TowerScene : public BaseScene {
public:
    TowerScene();

protected:
    void onEnter() override;
    void goBack() override;

private:
    void buildFloors();
    void refresh();
    void refreshFloor(int floor);
    void placePlayer(int floor);
    void playClimb();
    void scrollToFloor(int floor, bool isAnimated);
    void pointToNextFloor();
    void openFloor(int floor);
    void claimChest(int chestFloor);
    void confirmRestart();
    void sendRestart(bool isPaid);

    ScrollView& mountain_;
    const float summitHeight_;
    std::array<Ui, Tower::floorCount + 1> floorViews_;  // from the foot, which is 0
    WeakRef<Node> arrow_;
    InputBlock inputBlock_;
};

void registerTower(Navigator& navigator);

#pragma once
#include "engine/ScrollView.h"
#include "game/Core/BaseScene.h"
#include "game/Tower/Tower.h"

class Navigator;

// Shows the tower as a mountain with fifteen floors, each with a guardian and a chest. The player climbs it from below.
class TowerScene : public BaseScene {
public:
    TowerScene();

protected:
    void onEnterActiveScene() override;
    void goBack() override;

private:
    void buildFloors();
    void refresh();
    void refreshFloorWithoutPlayer(int floor);
    void showPlayerOnFloor(int floor);
    void playClimbToHighestWonFloor();
    void revealAndScrollToFloor(int floor, bool isAnimated);
    void pointToChestOrGuardian();
    void openFloorIfReachable(int floor);
    void claimChest(int chestFloor);
    void confirmRestart();
    enum class RestartKind { Free, ForGold };
    void sendRestart(RestartKind kind);

    ScrollView& mountain_;
    const float fullMountainHeight_;
    // The first one is floor 0, the foot of the mountain.
    std::array<Ui, Tower::floorCount + 1> floorViews_;
    WeakRef<Node> arrow_;
    InputBlock inputBlock_;
};

void registerTower(Navigator& navigator);

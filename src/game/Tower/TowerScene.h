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
    void back() override;

private:
    void build();
    void refresh();
    void refreshFloor(int floor);
    void standOn(int floor);
    void climb();
    void showFloor(int floor, bool animated);
    void point();
    void choose(int floor);
    void take(int chest);
    void beginAnew();
    void reset(bool paid);

    ScrollView& mountain_;
    const float summit_;
    std::array<Ui, Tower::floors + 1> floors_;  // from the foot, which is 0
    Ref<Node> arrow_;
    Hold climbing_;
};

void addTower(Navigator& navigator);

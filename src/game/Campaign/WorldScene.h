#pragma once
#include <optional>

#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

// The map of the campaign: one world as a landscape to travel, and all of them to choose from.
class WorldScene : public BaseScene {
public:
    // 0: the world shown last, or else the furthest. Without marks nothing points at chests and new worlds.
    explicit WorldScene(int world, bool marks = true);

    Value spot() const override { return Value::object({{"bigMapID", world_}}); }

private:
    void onEnter() override;
    void onExit() override { keepPlace(); }
    void showWorld(int world);
    void go(int world);
    void visit(int field);
    void placeView();
    void keepPlace();
    void announceWorld();
    void leadOn();
    void pointTo(int world);
    std::optional<Point> middleOf(int world);
    void hideArrow();

    const bool marks_;
    int world_ = 0;
    RowList<int> worlds_;
    Ref<Node> weather_;
    Ref<Node> arrow_;  // to another world
};

void addCampaignScreens(class Navigator& navigator);

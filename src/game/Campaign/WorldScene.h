#pragma once
#include <optional>

#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

// The map of the campaign: one world as a landscape to travel, and all of them to choose from.
class WorldScene : public BaseScene {
public:
    // 0: the world shown last, or else the furthest. Without marks nothing points at chests and new worlds.
    explicit WorldScene(int world, bool showsMarks = true);

    Json location() const override { return Json::object({{"bigMapID", world_}}); }

private:
    void onEnter() override;
    void onExit() override { saveScrollPosition(); }
    void showWorld(int world);
    void switchWorld(int world);
    void openChapter(int chapter);
    void restoreScrollPosition();
    void saveScrollPosition();
    void announceNewWorld();
    void pointToNextWorld();
    void pointArrowTo(int world);
    std::optional<Point> centerOf(int world);
    void hideArrow();

    const bool showsMarks_;
    int world_ = 0;
    RowList<int> worlds_;
    WeakRef<Node> weatherEffect_;
    WeakRef<Node> arrow_;  // to another world
};

void registerCampaignScreens(class Navigator& navigator);

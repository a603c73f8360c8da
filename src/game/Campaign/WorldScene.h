#pragma once
#include <optional>

#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

// The map of the campaign: one world with its chapters, and a strip of all worlds.
class WorldScene : public BaseScene {
public:
    // With 0, the screen shows the world that was shown last or, at first, the newest one. Marks point to chests that
    // can be opened and to new worlds.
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
    std::optional<Point> tileCenter(int world);
    void hideArrow();

    const bool showsMarks_;
    int world_ = 0;
    RowList<int> worlds_;
    WeakRef<Node> weatherEffect_;
    WeakRef<Node> arrow_;
};

void registerCampaignScreens(class Navigator& navigator);

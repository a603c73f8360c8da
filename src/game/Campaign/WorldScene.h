#pragma once
#include <optional>

#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

// The map of the campaign: one world with its chapters, and a strip of all worlds.
class WorldScene : public BaseScene {
public:
    // With 0, the screen shows the world that was shown last or, at first, the newest one. Marks point to chests that
    // can be opened and to new worlds.
    explicit WorldScene(int worldId, bool showsMarks = true);

    Json location() const override { return Json::object({{"bigMapID", worldId_}}); }

private:
    void onEnter() override;
    void onExit() override { saveScrollPosition(); }
    void showWorld(int worldId);
    void switchWorld(int worldId);
    void openChapter(int chapterId);
    void restoreScrollPosition();
    void saveScrollPosition();
    void announceNewWorld();
    void pointToNextWorld();
    void pointArrowTo(int worldId);
    std::optional<Point> tileCenter(int worldId);
    void hideArrow();

    const bool showsBadges_;
    int worldId_ = 0;
    RowList<int> worlds_;
    WeakRef<Node> weatherEffect_;
    WeakRef<Node> arrow_;
};

void registerCampaignScreens(class Navigator& navigator);

#pragma once
#include <optional>

#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

// The map of the campaign: one world with its chapters, and a strip of all worlds.
class WorldScene : public BaseScene {
public:
    // With 0, the screen shows the world that was shown last or, at first, the newest one. Badges mark chests
    // that can be opened, and an arrow points to the world where the player can continue.
    explicit WorldScene(int worldIdOrZeroForLast, bool showsBadgesAndArrow = true);

    Json locationInScreen() const override { return Json::object({{"bigMapID", shownWorldId_}}); }

private:
    void onEnterActiveScene() override;
    void onExitActiveScene() override { saveScrollPosition(); }
    void showWorld(int worldId);
    void checkThenSwitchToWorld(int worldId);
    void checkThenOpenChapter(int chapterId);
    void restoreScrollPosition();
    void saveScrollPosition();
    void announceNewWorldOrPointBack();
    void pointBackFromLockedWorld();
    void pointArrowAtTile(int worldId);
    int worldListIndexOf(int worldId) const;
    std::optional<Point> worldListTileCenter(int worldId);
    void hideArrow();

    const bool showsBadgesAndArrow_;
    int shownWorldId_ = 0;
    RowList<int> worldList_;
    WeakRef<Node> weatherEffect_;
    WeakRef<Node> worldListArrow_;
};

void registerCampaignScreens(class Navigator& navigator);

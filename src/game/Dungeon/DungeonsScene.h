#pragma once
#include "data/Modes.h"
#include "game/Core/BaseScene.h"
#include "game/Dungeon/Dungeons.h"
#include "ui/RowList.h"

// Lists all dungeons beside the campaign on three pages: elite dungeons, activity dungeons and true bodies. The data of
// a page is fetched before the page is shown.
class DungeonsScene : public BaseScene {
public:
    explicit DungeonsScene(DungeonKind page);

private:
    void onEnterActiveScene() override;

    void checkThenSwitchToPage(DungeonKind page);
    void showPage(DungeonKind page);
    void refresh();
    void refetch() override;
    void showTries();
    void confirmBuyingTry();

    void openEliteDungeon(int dungeonId);
    void openActivityDungeon(int dungeonId);
    void openTrueBodyDungeon(int dungeonId);

    DungeonKind page_;
    RowList<int> eliteList_;
    RowList<Dungeons::ActivityDungeonState> activityList_;
    RowList<Dungeons::TrueBodyDungeonState> trueBodyList_;
    bool isJustLoaded_ = true;
};

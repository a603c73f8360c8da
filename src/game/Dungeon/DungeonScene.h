#pragma once
#include "data/Modes.h"
#include "game/Core/BaseScene.h"
#include "game/Dungeon/Dungeons.h"
#include "ui/RowList.h"

// Lists all dungeons beside the campaign on three pages: elite dungeons, activity dungeons and true bodies. The data of
// a page is fetched before the page is shown.
class DungeonScene : public BaseScene {
public:
    explicit DungeonScene(DungeonKind page);

private:
    void onEnter() override;

    bool switchPage(DungeonKind page);
    void showPage(DungeonKind page);
    void refresh();
    void refetch() override;
    void showTries();
    void offerTries();

    void openElite(int dungeon);
    void openActivity(int dungeon);
    void openTrueBody(int dungeon);

    DungeonKind page_;
    RowList<int> elite_;
    RowList<Dungeons::Activity> activities_;
    RowList<Dungeons::TrueBody> trueBodies_;
    bool isJustLoaded_ = true;
};

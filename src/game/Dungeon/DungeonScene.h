#pragma once
#include "data/Modes.h"
#include "game/Core/BaseScene.h"
#include "game/Dungeon/Dungeons.h"
#include "ui/RowList.h"

// The way into all dungeons beside the campaign, on three pages: elite ones, activities and true bodies. Each page is
// asked for before it is turned to.
class DungeonScene : public BaseScene {
public:
    explicit DungeonScene(DungeonKind page);

private:
    void onEnter() override;  // a fight may have been over it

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

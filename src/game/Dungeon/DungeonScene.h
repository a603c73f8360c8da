#pragma once
#include "data/Modes.h"
#include "game/Core/BaseScene.h"
#include "game/Dungeon/Dungeons.h"
#include "ui/RowList.h"

// The way into all dungeons beside the campaign, on three pages: elite ones, activities and true bodies. Each page is
// asked for before it is turned to.
class DungeonScene : public BaseScene {
public:
    explicit DungeonScene(CHALLENGE_TYPE page);

private:
    void onEnter() override;  // a fight may have been over it

    bool turn(CHALLENGE_TYPE page);
    void show(CHALLENGE_TYPE page);
    void refresh();
    void renew() override;
    void showTries();
    void buyTries();

    void visitElite(int dungeon);
    void visitActivity(int dungeon);
    void visitTrueBody(int dungeon);

    CHALLENGE_TYPE page_;
    RowList<int> elite_;
    RowList<Dungeons::Activity> activities_;
    RowList<Dungeons::TrueBody> trueBodies_;
    bool fresh_ = true;
};

#pragma once
#include "game/Core/BaseScene.h"
#include "game/Player/Campaign.h"
#include "ui/RowList.h"

class StagePopup;

// One field of the campaign: its stages as far as the player has come, and the chests that their stars open.
class ChapterScene : public BaseScene {
public:
    struct Options {
        int chapter = 0;
        int openedStage = 0;        // that opens at once
        bool isJustLoaded = false;  // what is known of it was asked for just now
    };
    struct ListedStage {
        int id = 0;
        Campaign::Stage stage;
    };
    explicit ChapterScene(const Options& options);

    Json location() const override { return Json::object({{"submapID", chapter_}}); }  // the stage was for once

private:
    void onEnter() override;
    void goBack() override;
    void show();
    void refetchChapter(bool isBackground);
    bool checkLoaded();  // else the player reads that he has to wait a moment
    void selectStage(int stage);
    void openStage(int stage);
    void openChest(int chestNumber);

    const int chapter_;
    const Json chapterRow_;
    bool isLoaded_, isLoading_ = false;
    RowList<ListedStage> stages_;
    WeakRef<StagePopup> panel_;
};

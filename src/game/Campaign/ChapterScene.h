#pragma once
#include "game/Core/BaseScene.h"
#include "game/Player/Campaign.h"
#include "ui/RowList.h"

class StagePopup;

// A chapter of the campaign with its unlocked stages, and the chests that the player opens with stars.
class ChapterScene : public BaseScene {
public:
    struct Options {
        int chapterId = 0;
        // This stage's popup opens together with the screen, if the stage is unlocked.
        int stageIdToOpen = 0;
        // The chapter was fetched for this screen, so it does not have to be fetched again.
        bool isChapterUpToDate = false;
    };
    struct ListedStage {
        int id = 0;
        Campaign::StageProgress stage;
    };
    explicit ChapterScene(const Options& options);

    // The opened stage is not part of the location, because it opens only once.
    Json locationInScreen() const override { return Json::object({{"submapID", chapterId_}}); }

private:
    void onEnterActiveScene() override;
    void goBack() override;
    void refresh();
    void refetchChapter(bool isBackground);
    bool checkUpToDateOrRefetch();
    void playStoryThenOpenStage(int stageId);
    void openStagePopup(int stageId);
    void openChestPopup(int chestNumber);

    const int chapterId_;
    const Json chapterRow_;
    bool isUpToDate_, isLoading_ = false;
    RowList<ListedStage> stageList_;
    WeakRef<StagePopup> stagePopup_;
};

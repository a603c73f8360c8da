#pragma once
#include "ui/Popup.h"

class Picture;

// Shows a part of the story above the current screen. Its pages are animations or speeches. A touch opens the next
// page, except during animations that cannot be skipped.
class StoryPopup : public Popup {
public:
    struct Options {
        // These are rows of the table of pages.
        Json pageIds = {};
        bool hasSkipButton = true;
        std::function<void(bool skipped)> onEnd = {};
    };
    explicit StoryPopup(Options options);

    void touchEnded(const Touch&) override;
    bool handleKey(Key key) override;

protected:
    void goBack() override;

private:
    void turnPage();
    void showSpeech(const Json& page);
    void showFigure(const char* name, const Json& page, const std::string& columnPrefix);
    void endStory(bool isSkipped);

    const Options options_;
    int nextPageIndex_ = 0;
    bool canTouchTurnPage_ = false;
    Node& shade_;
    // The figures stand at this height.
    const float figureY_;
    WeakRef<Node> movingPicture_;
    std::string speakerFigureId_;
};

// From now on, battles include their stories.
void enableBattleStories();

// These functions show the story before a chapter or stage, once for each player, and then call `then`.
void playChapterStoryOnce(Scope& owner, int chapterId, Scope::Handler then);
void playStageStoryOnce(Scope& owner, int stageId, Scope::Handler then);

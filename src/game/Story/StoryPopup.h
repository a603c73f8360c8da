#pragma once
#include "ui/Popup.h"

class Picture;

// A part of the story, told over whatever is shown: pages that move by themselves, and pages on which somebody speaks.
// A touch leads on, unless a page wants to be seen.
class StoryPopup : public Popup {
public:
    struct Options {
        Json pageNumbers = {};     // their numbers in the table
        bool canBeSkipped = true;  // the player may leave out the rest
        std::function<void(bool skipped)> onEnd = {};
    };
    explicit StoryPopup(Options options);

    void touchEnded(const Touch&) override;
    bool handleKey(KeyPtr key) override;  // Enter leads on, too

protected:
    void goBack() override;

private:
    void turnPage();  // to the next page, or back to the screen
    void showSpeech(const Json& page);
    void showFigure(const char* name, const Json& page, const std::string& speakerName);
    void endStory(bool isSkipped);

    const Options options_;
    int pageIndex_ = 0;               // that is shown, from 1
    bool isWaitingForTouch_ = false;  // for a touch
    Node& shade_;
    const float groundHeight_;     // on which they stand
    WeakRef<Node> movingPicture_;  // that moves
    std::string speakerPicture_;   // of who speaks
};

void enableBattleStories();  // from now on, battles have them

// What is told before a field or a stage of the campaign is entered, once for each player. Then, or at once, comes
// `next`.
void playChapterStory(Scope& owner, int chapter, Scope::Handler then);
void playStageStory(Scope& owner, int stage, Scope::Handler then);

#pragma once
#include "data/Tables.h"
#include "engine/Context.h"
#include "engine/SceneManager.h"
#include "engine/Scope.h"

class GuideOverlay;

// Leads a new player through the game, button by button. The tutorial table says which button comes next, and the
// server saves a progress number. The guide appears whenever the button can be pressed.
class NewPlayerGuide {
public:
    void resumeAt(int savedProgressNumber);
    bool isFirstBattlePending() const { return progressNumber_ == firstBattleProgress; }
    int progressNumber() const { return progressNumber_; }
    // Takes over what has happened outside the guide: the end of the first battle, a new level, the return to the home
    // screen. The guide does this regularly. Call it before `hasDueStep` if such a change has just happened.
    void updateProgressFromGame();
    bool hasDueStep() const { return !dueStep().isNull(); }
    // Finishes the due step without a press, if it asks for this button. This is for buttons that will not appear.
    void skipStepIfDue(std::string_view buttonName);

private:
    static constexpr int firstBattleProgress = 0, afterFirstBattleProgress = 30, homeProgress = 40,
                         finishedProgress = 99999;

    void showDueStep();
    Json dueStep() const;
    bool isTopSceneDeclined() const;
    void finishStep(const Json& step);
    // Saves the progress number on the server. A lower number than the present one has no effect.
    void advanceAndSaveProgress(int progressNumber);

    int progressNumber_ = finishedProgress, lastSeenLevel_ = 0;
    // A step that comes next regardless of the progress number and the level; 0 if there is none.
    int forcedNextStepId_ = 0;
    WeakRef<GuideOverlay> overlay_;
    // The player declined the guide in this scene. There the guide only observes presses.
    WeakRef<Scene> declinedScene_;
    // The player may have left the screens of the lesson. It begins again on the home screen.
    bool mayHaveLeftLesson_ = false;
    Scope scope_;
};

inline NewPlayerGuide& newPlayerGuide() {
    return context().model<NewPlayerGuide>();
}

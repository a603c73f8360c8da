#pragma once
#include "data/Tables.h"
#include "engine/Context.h"
#include "engine/SceneManager.h"
#include "engine/Scope.h"

class GuideOverlay;

// Leads a new player through the game, one press at a time. The server keeps how far he has come; the tutorial table
// says which button comes next. The guide shows itself whenever that button can be pressed, and keeps out of the way
// else.
class NewPlayerGuide {
public:
    void resumeAt(int savedPlot);  // where the server says that the player was
    bool isInFirstBattle() const { return plotNumber_ == firstBattlePlot; }
    int plotNumber() const { return plotNumber_; }
    bool isWaitingForPress() { return !dueStep().isNull(); }  // for a press that the player could make now
    void completeStepFor(std::string_view buttonName);        // who will not see it goes on with the step after it

private:
    static constexpr int firstBattlePlot = 0, afterFirstBattlePlot = 30, homePlot = 40, finishedPlot = 99999;

    void showDueStep();
    Json dueStep();
    bool isScreenFree() const;
    void finishStep(const Json& step);
    void advanceTo(int plotNumber);  // only ever onwards, and tells the server

    int plotNumber_ = finishedPlot, lastLevel_ = 0;
    int nextStepId_ = 0;  // the step that comes whatever the plot and the level; 0: none
    WeakRef<GuideOverlay> overlay_;
    WeakRef<Scene> declinedScene_;  // where the player wants to find his own way: there the guide only looks on
    bool hasLeftLesson_ = false;    // he may have left the lesson's screens for good; at home it goes on
    Scope checking_;
};

inline NewPlayerGuide& newPlayerGuide() {
    return context().model<NewPlayerGuide>();
}

#pragma once
#include "data/Tables.h"
#include "engine/Context.h"
#include "engine/Scope.h"
#include "engine/Stage.h"

class GuideLayer;

// Leads a new player through the game, one press at a time. The server keeps how far he has come; the tutorial table
// says which button comes next. The guide shows itself whenever that button can be pressed, and keeps out of the way
// else.
class Guide {
public:
    void begin(int stored);  // where the server says that the player was
    bool inFirstBattle() const { return plot_ == firstBattle; }
    int plot() const { return plot_; }
    bool waits() { return !due().isNull(); }  // for a press that the player could make now
    void pass(std::string_view button);       // who will not see it goes on with the step after it

private:
    static constexpr int firstBattle = 0, afterFirstBattle = 30, atHome = 40, over = 99999;

    void look();
    Value due();
    bool isAlone() const;
    void finish(const Value& step);
    void advance(int plot);  // only ever onwards, and tells the server

    int plot_ = over, level_ = 0;
    int following_ = 0;  // the step that comes whatever the plot and the level; 0: none
    Ref<GuideLayer> layer_;
    Ref<Scene> refused_;    // where the player wants to find his own way: there the guide only looks on
    bool strayed_ = false;  // he may have left the lesson's screens for good; at home it goes on
    Scope looking_;
};

inline Guide& guide() {
    return context().model<Guide>();
}

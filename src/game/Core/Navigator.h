#pragma once
#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "data/Constants.h"
#include "engine/Stage.h"
#include "net/Sender.h"

// How a top-level screen is opened. Each feature gives its own; `src/game/Screens.cpp` lists them.
struct ScreenEntry {
    std::vector<OPENCHECK_TYPE> rules = {};                                  // one that is open will do; the first one's message is shown
    std::function<std::vector<Question>(const Value& arg)> fetch = {};       // what must be asked before it can be built
    // Builds it; nothing: it refuses, and has said why.
    std::function<std::unique_ptr<Scene>(const Value& arg, const std::vector<Value>& replies)> build;
    bool push = false;                                                       // over the one that runs
};

// The one way from screen to screen. A change that is refused or fails leaves everything as it was, and only the newest
// change that was asked for is carried out.
class Navigator {
public:
    void add(GAME_STATE state, ScreenEntry entry) { entries_[state] = std::move(entry); }

    void changeState(GAME_STATE state, const Value& arg = {});  // nothing happens on the screen that is shown already
    void setState(GAME_STATE state, const Value& arg = {});     // that one is built anew, too
    void resetState() { current_ = GAME_STATE::STATE_LOGO; }    // the next change always goes through
    GAME_STATE currentState() const { return current_; }
    void stateShown(GAME_STATE state) { current_ = state; }     // for screens that replace themselves

private:
    void build(GAME_STATE state, const Value& arg, const std::vector<Value>& replies);

    std::map<GAME_STATE, ScreenEntry> entries_;
    GAME_STATE current_ = GAME_STATE::STATE_LOGO;
    Scope change_;  // the newest one under way
};

inline Navigator& navigator() { return context().service<Navigator>(); }

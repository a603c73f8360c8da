#pragma once
#include <functional>
#include <map>
#include <memory>

#include "data/Destination.h"
#include "data/Features.h"
#include "data/GameTime.h"
#include "engine/List.h"
#include "engine/Stage.h"
#include "net/Sender.h"
#include "ui/Popup.h"

// How a top-level screen is opened. Its argument says where in it the player begins, as a rule the number of a page,
// and is news for once: for another window the screen is built with what it says in `spot`.
struct ScreenEntry {
    List<OPENCHECK_TYPE> rules = {};  // one that is open will do; else the player reads the first one's message
    std::function<bool(const Value& arg)> ruled = {};  // whether they hold for what is asked for; without it: always
    std::function<List<Question>(const Value& arg)> fetch = {};  // what must be asked before it can be built
    // Builds it; nothing: it refuses, and has said why.
    std::function<std::unique_ptr<Scene>(const Value& arg, const List<Value>& replies)> build;
    bool push = false;  // over the one that runs
};

// How a popup is opened that several screens lead to, or a screen over the one that asked. Most of them are there
// already but for `build`: what they ask for stands in Popups.cpp.
struct PopupEntry {
    std::function<List<Question>(const Value& arg)> fetch = {};
    std::function<std::unique_ptr<Popup>(const Value& arg, const List<Value>& replies)> build = {};
    std::function<std::unique_ptr<Scene>(const Value& arg, const List<Value>& replies)> screen = {};  // instead
};

// The one way from screen to screen. A change that is refused or fails leaves everything as it was, and only the newest
// change that was asked for is carried out.
class Navigator {
public:
    Navigator();  // knows all screens of the game

    void add(GAME_STATE state, ScreenEntry entry) { entries_[state] = std::move(entry); }
    void add(RewardLayerMgrType kind, PopupEntry entry) { popups_[kind] = std::move(entry); }
    ScreenEntry entry(GAME_STATE state) const;
    List<Destination> all() const;  // that are known

    bool isOpen(GAME_STATE state, const Value& arg = {}) const;  // by the player's level

    // Another screen, or a popup over this one.
    void open(Destination to, const Value& arg = {});

    // The screen that is there already only comes to the top and turns to the place that is asked for; `setState`
    // builds that one anew, too.
    void changeState(GAME_STATE state, const Value& arg = {});
    void setState(GAME_STATE state, const Value& arg = {});
    GAME_STATE currentState() const;  // STATE_LOGO before the first one

    // Whether the player is in the middle of something, or on no screen that could be built anew.
    bool isBusy() const;

private:
    struct Shown {
        GAME_STATE state;
        Ref<Scene> scene;
    };
    Maybe<const Shown> current() const;  // the newest one that is still there
    void go(GAME_STATE state, const Value& arg) { changeState(state, arg); }
    void go(RewardLayerMgrType kind, const Value& arg);
    void build(GAME_STATE state, const Value& arg, const List<Value>& replies);
    void comeBack();
    void renew();
    void recover();
    void fitLater();
    void fitWindow();
    void beginDay();

    std::map<GAME_STATE, ScreenEntry> entries_;
    std::map<RewardLayerMgrType, PopupEntry> popups_;
    List<Shown> shown_;
    Scope change_;               // the newest one under way
    std::weak_ptr<void> going_;  // still waits for answers
    Scope window_;
    Running resizing_;
    double recovered_ = -1;  // when, in real time
    int recoveries_ = 0;     // since the last touch
    Moment today_ = Moment::in(0);
    Ref<Scene> yesterdays_;  // it shows the tries and prices of the day before
    bool told_ = false;      // whatever lies over it knows of the new day
};

// All that it can open, in src/game/Screens.cpp: the features stand above this room and are not known here.
void registerScreens(Navigator& navigator);

inline Navigator& navigator() {
    return context().service<Navigator>();
}

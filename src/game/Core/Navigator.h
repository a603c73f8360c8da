#pragma once
#include <functional>
#include <map>
#include <memory>

#include "data/Destination.h"
#include "data/Feature.h"
#include "data/GameTime.h"
#include "engine/List.h"
#include "engine/SceneManager.h"
#include "net/Sender.h"
#include "ui/Popup.h"

// How a top-level screen is opened. Its argument says where in it the player begins, as a rule the number of a page,
// and is news for once: for another window the screen is built with what it says in `spot`.
struct ScreenEntry {
    List<Feature> unlockingFeatures = {};  // one that is open will do; else the player reads the first one's message
    std::function<bool(const Json& arg)> requiresFeature =
        {};  // whether they hold for what is asked for; without it: always
    std::function<List<Request>(const Json& arg)> requests = {};  // what must be asked before it can be built
    // Builds it; nothing: it refuses, and has said why.
    std::function<std::unique_ptr<Scene>(const Json& arg, const List<Json>& replies)> build;
    bool opensAbove = false;  // over the one that runs
};

// How a popup is opened that several screens lead to, or a screen over the one that asked. Most of them are there
// already but for `build`: what they ask for stands in Popups.cpp.
struct PopupEntry {
    std::function<List<Request>(const Json& arg)> requests = {};
    std::function<std::unique_ptr<Popup>(const Json& arg, const List<Json>& replies)> build = {};
    std::function<std::unique_ptr<Scene>(const Json& arg, const List<Json>& replies)> buildScreen = {};  // instead
};

// The one way from screen to screen. A change that is refused or fails leaves everything as it was, and only the newest
// change that was asked for is carried out.
class Navigator {
public:
    Navigator();  // knows all screens of the game

    void add(ScreenId screenId, ScreenEntry entry) { screenEntries_[screenId] = std::move(entry); }
    void add(PopupId popupId, PopupEntry entry) { popupEntries_[popupId] = std::move(entry); }
    ScreenEntry screenEntry(ScreenId screenId) const;
    List<Destination> knownDestinations() const;  // that are known

    bool isUnlocked(ScreenId screenId, const Json& argument = {}) const;  // by the player's level

    // Another screen, or a popup over this one.
    void open(Destination destination, const Json& argument = {});

    // The screen that is there already only comes to the top and turns to the place that is asked for; `openNewScreen`
    // builds that one anew, too.
    void goToScreen(ScreenId screenId, const Json& argument = {});
    void openNewScreen(ScreenId screenId, const Json& argument = {});
    ScreenId currentScreenId() const;  // STATE_LOGO before the first one

    // Whether the player is in the middle of something, or on no screen that could be built anew.
    bool isPlayerBusy() const;

private:
    struct OpenScreen {
        ScreenId screenId;
        WeakRef<Scene> scene;
    };
    CheckedPointer<const OpenScreen> newestOpenScreen() const;  // the newest one that is still there
    void openDestination(ScreenId screenId, const Json& argument) { goToScreen(screenId, argument); }
    void openDestination(PopupId popupId, const Json& argument);
    void buildScreen(ScreenId screenId, const Json& argument, const List<Json>& replies);
    void closeEverythingAbove();
    void rebuildCurrentScreen();
    void recoverFromError();
    void scheduleWindowFit();
    void fitToWindow();
    void checkForNewDay();

    std::map<ScreenId, ScreenEntry> screenEntries_;
    std::map<PopupId, PopupEntry> popupEntries_;
    List<OpenScreen> openScreens_;
    Scope screenChange_;                 // the newest one under way
    std::weak_ptr<void> pendingChange_;  // still waits for answers
    Scope timers_;
    TaskHandle windowFitTimer_;
    double lastRecoveryAt_ = -1;  // when, in real time
    int recoveryCount_ = 0;       // since the last touch
    TimePoint lastDayCheckAt_ = TimePoint::in(0);
    WeakRef<Scene> outdatedScene_;    // it shows the tries and prices of the day before
    bool isNewDayAnnounced_ = false;  // whatever lies over it knows of the new day
};

// All that it can open, in src/game/Screens.cpp: the features stand above this room and are not known here.
void registerScreens(Navigator& navigator);

inline Navigator& navigator() {
    return context().service<Navigator>();
}

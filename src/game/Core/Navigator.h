#pragma once
#include <functional>
#include <map>
#include <memory>

#include "data/Destination.h"
#include "data/Feature.h"
#include "data/ServerClock.h"
#include "engine/List.h"
#include "engine/SceneManager.h"
#include "net/Sender.h"
#include "ui/Popup.h"

// Describes how a top-level screen is opened. The argument says where in the screen the player starts, usually as the
// number of a page.
struct ScreenEntry {
    // The screen can be opened if one of these is unlocked.
    List<Feature> sufficientFeatures = {};
    // Returns whether the argument needs an unlocked feature; by default all do.
    std::function<bool(const Json& argument)> requiresFeature = {};
    // Returns the requests whose replies are passed to `build`.
    std::function<List<Request>(const Json& argument)> requests = {};
    // The function may return null after telling the player why the screen cannot be opened.
    std::function<std::unique_ptr<Scene>(const Json& argument, const List<Json>& replies)> build;
    // The screen lies above the current one instead of replacing it.
    bool opensAbove = false;
};

// Describes how a popup is opened that several screens lead to.
struct PopupEntry {
    // Returns the requests whose replies are passed to `build`.
    std::function<List<Request>(const Json& argument)> requests = {};
    std::function<std::unique_ptr<Popup>(const Json& argument, const List<Json>& replies)> build = {};
    // Opens a scene above the current one instead of a popup.
    std::function<std::unique_ptr<Scene>(const Json& argument, const List<Json>& replies)> buildSceneInstead = {};
};

// Opens screens. If a change fails, the current screen stays; if several are requested, the last one counts.
class Navigator {
public:
    Navigator();

    void add(ScreenId screenId, ScreenEntry entry) { screenEntries_[screenId] = std::move(entry); }
    void add(PopupId popupId, PopupEntry entry) { popupEntries_[popupId] = std::move(entry); }
    ScreenEntry screenEntry(ScreenId screenId) const;
    List<Destination> knownDestinations() const;

    // Returns whether the player's level is high enough for the screen.
    bool isUnlocked(ScreenId screenId, const Json& argument = {}) const;

    // Opens a popup, or calls `goToScreen`.
    void open(Destination destination, const Json& argument = {});

    // If the screen is already open, this closes everything above it and goes to the location in the argument.
    void goToScreen(ScreenId screenId, const Json& argument = {});
    // Builds the screen even if it is already open.
    void openNewScreen(ScreenId screenId, const Json& argument = {});
    // Returns the ID of the logo screen before any other has been opened.
    ScreenId currentScreenId() const;

    // Returns whether the screen cannot be rebuilt now, for example because a popup is open or the player is typing.
    bool isPlayerBusy() const;

private:
    struct OpenScreen {
        ScreenId screenId;
        WeakRef<Scene> scene;
    };
    // Returns null if all have been closed.
    CheckedPointer<const OpenScreen> newestOpenScreen() const;
    void openDestination(ScreenId screenId, const Json& argument) { goToScreen(screenId, argument); }
    void openDestination(PopupId popupId, const Json& argument);
    void buildAndShowScreen(ScreenId screenId, const Json& argument, const List<Json>& replies);
    void closeAllAboveCurrentScreen();
    void rebuildTopScene();
    void goHomeOrRestartAfterError();
    void scheduleWindowFit();
    void rebuildScreenIfResized();
    void refreshAfterMidnight();

    std::map<ScreenId, ScreenEntry> screenEntries_;
    std::map<PopupId, PopupEntry> popupEntries_;
    List<OpenScreen> openScreens_;
    Scope screenChange_;
    // This pointer is valid while the requests of a screen change are under way.
    std::weak_ptr<void> pendingChange_;
    Scope timers_;
    TaskHandle windowFitTimer_;
    double lastErrorAtRealSeconds_ = -1;
    // This counts the errors since the player's last touch.
    int errorCountSinceTouch_ = 0;
    TimePoint lastDayCheckAt_ = TimePoint::in(0);
    // The scene that was open at midnight and still shows the prices and tries of the day before.
    WeakRef<Scene> sceneFromYesterday_;
    bool isNewDayNoticePosted_ = false;
};

// Adds all screens and popups of the game, and sets handlers that features provide for others. It is defined in
// src/game/Screens.cpp, since features may use the navigator but not the other way round.
void registerScreensAndHandlers(Navigator& navigator);

inline Navigator& navigator() {
    return context().service<Navigator>();
}

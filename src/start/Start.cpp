/*
 * Prepares the program and chooses its first scene. `startGame` readies the assets, the installed
 * update, the connection details and the navigator, then replaces all scenes with the logo or, if
 * the "demo" setting is on, with the toolkit menu. On the way it wraps the builders of the two
 * screens that follow the login, so that opening one begins a crash watch which a timer ends
 * later. The other two functions serve a start that can't go on and an exit soon after the start.
 */
#include "start/Start.h"

#include <filesystem>

#include "data/Texts.h"
#include "engine/App.h"
#include "engine/Clock.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Picture.h"
#include "engine/SceneManager.h"
#include "engine/Settings.h"
#include "game/Core/Navigator.h"
#include "game/Core/Platform.h"
#include "net/ConnectionDetails.h"
#include "start/LogoScene.h"
#include "start/Reminders.h"
#include "start/UiDemoScene.h"
#include "start/Updates.h"
#include "start/VersionCheckAndLoginScene.h"
#include "ui/NetworkFeedback.h"
#include "ui/QuestionPopup.h"

namespace {

struct DataFolderErrorScene : Scene, UiController {
    explicit DataFolderErrorScene(const std::string& message) : UiController(static_cast<Widget&>(*this)) {
        Node& logo = makeChild<Picture>("start/logo");
        logo.setScale(0.8f);
        logo.setPosition({size().width / 2, size().height * 0.84f});
        open<QuestionPopup>({.text = message, .answers = {{tr("@queding"), [] { app().quit(); }}}});
    }
};

// Keeps the timer apart from the screen being watched. Closing that screen therefore doesn't
// cancel it, and the callback has to check where the player is.
struct FirstScreenWatch {
    Scope timers;
};

// Watches whether the first screen after the login crashes the program. The installed update is trusted when the home
// screen has been open for a second.
void watchFirstScreenAfterLogin() {
    constexpr double requiredOpenSeconds = 1;
    for (const ScreenId screenId : {ScreenId::HomeScreen, ScreenId::OpeningBattleScreen}) {
        // Looks up the current screen when the timer fires, not when it is set. If the player is
        // back at the logo or the login by then, the watch stays open, as the screen didn't last
        // the second.
        const auto endWatchUnlessBackAtTitle = [isHome = screenId == ScreenId::HomeScreen] {
            const ScreenId currentId = navigator().currentScreenId();
            const bool isBackAtTitle =
                currentId == ScreenId::VersionCheckAndLoginScreen || currentId == ScreenId::LogoScreen;
            if (!isBackAtTitle) isHome ? trustUpdateUntilExit() : endFirstScreenCrashWatch();
        };
        ScreenEntry entry = navigator().screenEntry(screenId);
        // The wrapper holds its own copy of the earlier builder. A reference wouldn't do, because
        // `entry` is a local that is moved into the navigator below.
        entry.build = [build = entry.build, endWatchUnlessBackAtTitle](const Json& argument,
                                                                       const List<Json>& replies) {
            // Begins before the scene is built, so that a crash inside the builder also falls
            // within the watch.
            const bool isWatched = tryBeginFirstScreenCrashWatch();
            std::unique_ptr<Scene> scene = build(argument, replies);
            if (isWatched)
                context().service<FirstScreenWatch>().timers.runAfter(requiredOpenSeconds, endWatchUnlessBackAtTitle);
            return scene;
        };
        navigator().add(screenId, std::move(entry));
    }
}

}  // namespace

void showDataFolderError(const std::error_code& error) {
    // The name "lock" serves only to get a path inside the folder; `parent_path` then cuts it off
    // again.
    const std::string folder = std::filesystem::path(files().pathInDataFolder("lock")).parent_path().string();
    const bool isInUse = error == std::errc::device_or_resource_busy;
    logError("data folder {}: {}", folder, isInUse ? "in use by another window" : error.message());
    scenes().replaceAll(
        std::make_unique<DataFolderErrorScene>(isInUse ? tr("@openElsewhere") : tr("@folderUnreadable", folder)));
}

void endCrashWatchIfQuickExit() {
    constexpr double quickExitSeconds = 2;
    if (!files().lockDataFolder() && theClock().realSecondsSinceStart() < quickExitSeconds) endPregameCrashWatch();
}

void startGame() {
    if (isDesktop()) files().usePlatformAssets(settings()["language"].toString("Inland_android_tavro"));
    repairOrRemoveInstalledUpdate();
    connectionDetails().clientVersion = clientVersion();
    scheduleRemindersWhileInBackground();
    navigator().add(ScreenId::VersionCheckAndLoginScreen, {.build = [](const Json&, const List<Json>&) {
                        return std::make_unique<VersionCheckAndLoginScene>();
                    }});
    // Copies the builders as they are registered now, so the entries of both screens must already
    // be in the navigator.
    watchFirstScreenAfterLogin();
    setRequestFeedback(
        std::make_unique<NetworkFeedback>([] { navigator().openNewScreen(ScreenId::VersionCheckAndLoginScreen); }));

    // Developers can open the examples of the toolkit in place of the game.
    if (settings()["demo"].toBool()) return scenes().replaceAll(std::make_unique<UiDemoScene>());
    scenes().replaceAll(std::make_unique<LogoScene>());
}

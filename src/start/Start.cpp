#include "start/Start.h"

#include <filesystem>

#include "data/Texts.h"
#include "engine/App.h"
#include "engine/Clock.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Picture.h"
#include "engine/Settings.h"
#include "engine/Stage.h"
#include "game/Core/Navigator.h"
#include "game/Core/Platform.h"
#include "net/Connection.h"
#include "start/Demo.h"
#include "start/LogoScene.h"
#include "start/Reminders.h"
#include "start/Updates.h"
#include "start/VersionCheckScene.h"
#include "ui/Ask.h"
#include "ui/WaitFace.h"

namespace {

struct Refusing : Scene, Screen {
    explicit Refusing(const std::string& why) : Screen(static_cast<Widget&>(*this)) {
        Node& logo = make<Picture>("start/logo");
        logo.setScale(0.8f);
        logo.setPosition({size().width / 2, size().height * 0.84f});
        open<Ask>({.text = why, .answers = {{tr("@queding"), [] { app().quit(); }}}});
    }
};

struct Arrival {
    Scope timers;
};

// A login ends on one of these screens. An update that crashes there has passed the version check, so only a home
// screen that stands for a moment shows that it works.
void tryUpdateOnArrival() {
    constexpr double aMoment = 1;
    for (const GAME_STATE state : {GAME_STATE::STATE_MAIN_MENU, GAME_STATE::STATE_BATTLE_FISRT}) {
        const auto judge = [isHome = state == GAME_STATE::STATE_MAIN_MENU] {
            const GAME_STATE now = navigator().currentState();
            const bool thrownOut = now == GAME_STATE::STATE_VERSIONCHECK || now == GAME_STATE::STATE_LOGO;
            if (!thrownOut) isHome ? acceptUpdate() : endArrival();
        };
        ScreenEntry entry = navigator().entry(state);
        entry.build = [build = entry.build, judge](const Value& arg, const List<Value>& replies) {
            const bool isTrial = beginArrival();
            std::unique_ptr<Scene> scene = build(arg, replies);
            if (isTrial) context().service<Arrival>().timers.after(aMoment, judge);
            return scene;
        };
        navigator().add(state, std::move(entry));
    }
}

}  // namespace

void refuseStart(const std::error_code& error) {
    const std::string folder = std::filesystem::path(files().writable("lock")).parent_path().string();
    const bool taken = error == std::errc::device_or_resource_busy;
    logError("{} cannot be played with: {}", folder, taken ? "another window is still open" : error.message());
    stage().replace(std::make_unique<Refusing>(taken ? tr("@openElsewhere") : tr("@folderUnreadable", folder)));
}

// Whoever leaves at once says nothing against an update.
void endGame() {
    constexpr double atOnce = 2;
    if (!files().claim() && theClock().real() < atOnce) endTrial();
}

void startGame() {
    if (isDesktop()) files().setEdition(settings()["language"].toString("Inland_android_tavro"));
    checkUpdates();
    connection().version = clientVersion();
    remindWhileAway();
    navigator().add(GAME_STATE::STATE_VERSIONCHECK,
                    {.build = [](const Value&, const List<Value>&) { return std::make_unique<VersionCheckScene>(); }});
    tryUpdateOnArrival();
    setNetFace(std::make_unique<WaitFace>([] { navigator().setState(GAME_STATE::STATE_VERSIONCHECK); }));

    // A switch for developers: the examples of the toolkit instead of the game.
    if (settings()["demo"].toBool()) return stage().replace(std::make_unique<Demo>());
    stage().replace(std::make_unique<LogoScene>());
}

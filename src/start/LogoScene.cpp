/*
 * Fades in the logo, loads the first sounds and then waits for the platform before it opens the
 * login screen. Timers started in the constructor drive these steps.
 */
#include "start/LogoScene.h"

#include "engine/AudioPlayer.h"
#include "engine/Picture.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/Core/Platform.h"
#include "start/Updates.h"
#include "ui/UiController.h"

namespace {
constexpr double secondsUntilDrawn = 0.05, fadeInSeconds = 0.25, minSeconds = 0.8;
}

LogoScene::LogoScene() {
    makeChild<ColorLayer>(size(), rgb(0x17151c));
    Node& logo = makeChild<Picture>("start/logo");
    logo.setPosition({size().width / 2, size().height * 0.54f});
    logo.setOpacity(0);
    runAction(logo, fadeTo(fadeInSeconds, 255, Easing::Out));
    runAfter(secondsUntilDrawn, [] { endPregameCrashWatch(); });
    // Loading starts when the fade is due to end, so that it doesn't hold up the fade.
    runAfter(fadeInSeconds, [] {
        beginPregameCrashWatch();
        audio().preload(themeMusicFile(), AudioPlayer::Kind::Music);
        audio().preload(sfx::confirm);
        endPregameCrashWatch();
    });
    // The logo stays for at least 0.8 seconds. From then on the platform is asked every 0.05
    // seconds.
    runAfter(minSeconds, [this] { readyCheckTimer_ = runEvery(0.05, [this] { continueIfPlatformReady(); }); });
}

void LogoScene::continueIfPlatformReady() {
    if (!platform().isReadyToStart()) return;
    // Stopped first, or another tick could open the screen a second time.
    readyCheckTimer_.stop();
    // Still running when this method ends, so the watch spans the change of screens.
    beginPregameCrashWatch();
    navigator().openNewScreen(ScreenId::VersionCheckAndLoginScreen);
}

#include "start/LogoScene.h"

#include "engine/Picture.h"
#include "engine/Sound.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/Core/Platform.h"
#include "start/Updates.h"
#include "ui/Screen.h"

namespace {
constexpr double drawn = 0.05, lit = 0.25, shown = 0.8;
}

LogoScene::LogoScene() {
    make<ColorLayer>(size(), rgb(0x17151c));
    Node& logo = make<Picture>("start/logo");
    logo.setPosition({size().width / 2, size().height * 0.54f});
    logo.setOpacity(0);
    run(logo, fadeTo(lit, 255, Ease::Out));
    after(drawn, [] { endTrial(); });
    after(lit, [] {
        beginTrial();
        sound().preload(titleMusic(), Sound::Kind::Music);
        sound().preload(sfx::confirm);
        endTrial();
    });
    after(shown, [this] { waiting_ = every(0.05, [this] { goOn(); }); });
}

void LogoScene::goOn() {
    if (!platform().ready()) return;
    waiting_.stop();
    beginTrial();
    navigator().setState(GAME_STATE::STATE_VERSIONCHECK);
}

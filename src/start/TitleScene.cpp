#include "start/TitleScene.h"

#include "data/Texts.h"
#include "engine/App.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "game/Core/Daytime.h"
#include "ui/Ask.h"

TitleScene::TitleScene(const std::string& layout) : Screen(static_cast<Widget&>(*this)) {
    const bool night = isNight();
    const Point middle{size().width / 2, size().height / 2};
    make<Picture>(fmt::format("start/{}?w={}&h={}", night ? "night" : "day", size().width, size().height))
        .setPosition(middle);
    Effect& air = make<Effect>(night ? "start_lights" : "petals_fall");
    air.setSize(size());
    air.place({.at = middle, .anchor = Point{0.5f, 0.5f}});
    make<Picture>("start/title").place({.at = Point{middle.x, size().height * 0.8f}});
    load(layout, *this, size());
}

bool TitleScene::key(Key key) {
    if (key != Key::Back) return false;
    openOnce<Ask>({.text = tr("@ExitGame"), .yes = [] { app().quit(); }});
    return true;
}

void TitleScene::onEnter() {
    playTitleMusic();
}

/*
 * Puts a day or night landscape, a drifting effect and the gleaming title beneath the layout that
 * a derived scene names, and plays the theme on entering.
 */
#include "start/BaseTitleScene.h"

#include "engine/Effect.h"
#include "engine/Picture.h"
#include "game/Core/Daytime.h"

namespace {
constexpr float belowSeals = 225;
}  // namespace

BaseTitleScene::BaseTitleScene(const std::string& layoutName) {
    const bool night = isNightInPhoneZone();
    const Point middle{size().width / 2, size().height / 2};
    makeChild<Picture>(fmt::format("start/{}?w={}&h={}", night ? "night" : "day", size().width, size().height))
        .setPosition(middle);
    Effect& air = makeChild<Effect>(night ? "start_lights" : "petals_fall");
    air.setSize(size());
    air.place({.offset = middle, .anchor = Point{0.5f, 0.5f}});
    // Takes the smaller of two heights, which meet at 1125. A scene 1000 high gets 775 instead of
    // 800, so 225 stay free between this point and the full height.
    const Point above{middle.x, std::min(size().height * 0.8f, size().height - belowSeals)};
    makeChild<Picture>("start/title").place({.offset = above});
    makeChild<Effect>("start_gleam").place({.offset = above, .anchor = Point{0.5f, 0.5f}});
    addLayout(layoutName, *this, size());
}

void BaseTitleScene::onEnterActiveScene() {
    playThemeMusic();
}

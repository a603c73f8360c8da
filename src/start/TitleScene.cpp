/*
 * Builds the title screen from a landscape, a drifting effect, the title and a given layout,
 * choosing day or night once at construction. When the stage is resized, it waits for the size to
 * settle and then replaces itself with a new scene.
 */
#include "start/TitleScene.h"

#include "engine/Effect.h"
#include "engine/Picture.h"
#include "game/Core/Daytime.h"
#include "game/Core/Platform.h"
#include "ui/Popup.h"

namespace {
constexpr double resized = 0.5;  // the window keeps its size for so long
constexpr float belowSeals = 225;
}  // namespace

TitleScene::TitleScene(const std::string& layout) : Screen(static_cast<Widget&>(*this)) {
    const bool night = isNight();
    const Point middle{size().width / 2, size().height / 2};
    make<Picture>(fmt::format("start/{}?w={}&h={}", night ? "night" : "day", size().width, size().height))
        .setPosition(middle);
    Effect& air = make<Effect>(night ? "start_lights" : "petals_fall");
    air.setSize(size());
    air.place({.at = middle, .anchor = Point{0.5f, 0.5f}});
    // The lower of two heights wins: at 1280 the title stands at 1024 (80%), at 960 at 735 (225
    // below the top).
    const Point above{middle.x, std::min(size().height * 0.8f, size().height - belowSeals)};
    make<Picture>("start/title").place({.at = above});
    make<Effect>("start_gleam").place({.at = above, .anchor = Point{0.5f, 0.5f}});
    load(layout, *this, size());
    on("stage.resized", [this] { fitLater(); });
}

bool TitleScene::key(Key key) {
    if (key != Key::Back) return false;
    platform().leave();
    return true;
}

void TitleScene::onEnter() {
    playTitleMusic();
}

void TitleScene::fitLater() {
    // Each resize restarts the wait, so dragging the window causes one rebuild at its end.
    fitting_.stop();
    fitting_ = after(resized, [this] { fitWindow(); }, {.real = true});
}

// Not while the player reads or writes, or waits for an answer.
void TitleScene::fitWindow() {
    if (size() == stage().size()) return;
    const auto isPopup = [](const auto& child) { return dynamic_cast<const Popup*>(child.get()) != nullptr; };
    // When covered or showing a popup, it tries again after another wait.
    stage().covered() || std::ranges::any_of(children(), isPopup) ? fitLater() : stage().replace(anew());
}

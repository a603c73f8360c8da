#include "start/OuterScene.h"

#include "game/Core/Platform.h"
#include "start/Updates.h"
#include "ui/Popup.h"
#include "ui/Writing.h"

namespace {
constexpr double resized = 0.5;  // the window keeps its size for so long
constexpr double drawn = 0.05;   // seconds after which the screen has been seen
}  // namespace

OuterScene::OuterScene() : Screen(static_cast<Widget&>(*this)) {
    on("stage.resized", [this] { fitLater(); });
    beginTrial();
    after(drawn, [] { endTrial(); });
}

bool OuterScene::key(Key key) {
    if (key != Key::Back) return false;
    platform().leave();
    return true;
}

void OuterScene::fitLater() {
    fitting_.stop();
    fitting_ = after(resized, [this] { fitWindow(); }, {.real = true});
}

// Not while the player reads, or waits for an answer, nor on a phone while he writes: its keyboard changes the window.
void OuterScene::fitWindow() {
    if (size() == stage().size()) return;
    const auto isPopup = [](const auto& child) { return dynamic_cast<const Popup*>(child.get()) != nullptr; };
    const bool writes = stage().focus() && !isDesktop();
    if (stage().covered() || isStepOpen() || writes || std::ranges::any_of(children(), isPopup)) return fitLater();
    std::unique_ptr<Scene> next = anew();
    takeWriting(*this, *next);
    stage().replace(std::move(next));
}

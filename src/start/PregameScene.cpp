#include "start/PregameScene.h"

#include "game/Core/Platform.h"
#include "start/Updates.h"
#include "ui/Popup.h"
#include "ui/TypedText.h"

namespace {
constexpr double resized = 0.5;  // the window keeps its size for so long
constexpr double drawn = 0.05;   // seconds after which the screen has been seen
}  // namespace

PregameScene::PregameScene() : Screen(static_cast<Widget&>(*this)) {
    onNotice("stage.resized", [this] { fitWindowLater(); });
    beginUpdateTrial();
    runAfter(drawn, [] { endUpdateTrial(); });
}

bool PregameScene::handleKey(KeyPtr key) {
    if (key != KeyPtr::Back) return false;
    platform().confirmExit();
    return true;
}

void PregameScene::fitWindowLater() {
    fitTimer_.stop();
    fitTimer_ = runAfter(resized, [this] { rebuildForWindowSize(); }, {.usesRealTime = true});
}

// Not while the player reads, or waits for an answer, nor on a phone while he writes: its keyboard changes the window.
void PregameScene::rebuildForWindowSize() {
    if (size() == scenes().sizeForNewScene()) return;
    const auto isPopup = [](const auto& child) { return dynamic_cast<const Popup*>(child.get()) != nullptr; };
    const bool writes = scenes().focusedNode() && !isDesktop();
    if (scenes().isScreenInputBlocked() || isChangePending() || writes || std::ranges::any_of(children(), isPopup))
        return fitWindowLater();
    std::unique_ptr<Scene> next = makeReplacement();
    moveTypedText(*this, *next);
    scenes().replace(std::move(next));
}

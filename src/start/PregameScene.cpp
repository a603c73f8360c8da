#include "start/PregameScene.h"

#include "game/Core/Platform.h"
#include "start/Updates.h"
#include "ui/Popup.h"
#include "ui/TypedText.h"

namespace {
constexpr double secondsWithoutResize = 0.5;
constexpr double secondsUntilDrawn = 0.05;
}  // namespace

PregameScene::PregameScene() : UiController(static_cast<Widget&>(*this)) {
    onNotice("window.resized", [this] { scheduleRebuild(); });
    beginPregameCrashWatch();
    runAfter(secondsUntilDrawn, [] { endPregameCrashWatch(); });
}

bool PregameScene::handleKey(Key key) {
    if (key != Key::Back) return false;
    platform().confirmExit();
    return true;
}

void PregameScene::scheduleRebuild() {
    rebuildTimer_.stop();
    rebuildTimer_ = runAfter(secondsWithoutResize, [this] { rebuildForWindowSize(); }, {.usesRealTime = true});
}

// Waits while a popup is open or a request is under way. It also waits while the player writes on a phone, since the
// keyboard changes the size of the window.
void PregameScene::rebuildForWindowSize() {
    if (size() == scenes().sizeForNewScene()) return;
    const auto isPopup = [](const auto& child) { return dynamic_cast<const Popup*>(child.get()) != nullptr; };
    const bool writes = scenes().focusedNode() && !isDesktop();
    if (scenes().isScreenInputBlocked() || isChangingRequestPending() || writes ||
        std::ranges::any_of(children(), isPopup))
        return scheduleRebuild();
    std::unique_ptr<Scene> next = makeReplacement();
    copyTypedTextAndFocus(*this, *next);
    scenes().replaceAll(std::move(next));
}

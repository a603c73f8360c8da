#include "ui/NetworkFeedback.h"

#include "data/NoticeNames.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "engine/SceneManager.h"
#include "ui/Overlay.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

constexpr double spinnerDelaySeconds = 1.5;
// If a request takes longer, only the control that sent it stays blocked.
constexpr double maxBlockSeconds = 20;

struct RequestWait : Scope {
    InputBlock inputBlock = scenes().blockScreenInput();
    std::shared_ptr<void> spinner;
};

}  // namespace

// Each request has its own input block, so that one without a reply does not affect the others.
std::shared_ptr<void> NetworkFeedback::showWaitingWhileHeld() {
    const auto wait = std::make_shared<RequestWait>();
    wait->runAfter(spinnerDelaySeconds,
                   scope_.onlyWhileAlive([this, wait = wait.get()] { wait->spinner = showSpinnerWhileHeld(); }),
                   {.usesRealTime = true});
    wait->runAfter(maxBlockSeconds,
                   [wait = wait.get()] {
                       wait->inputBlock.reset();
                       wait->spinner.reset();
                       const auto reportWaiting = [] { showToast(tr("@stillWaiting")); };
                       // Otherwise the blocked control would seem to do nothing.
                       wait->onNotice("control.touchedWhileBlocked", reportWaiting);
                       reportWaiting();
                   },
                   {.usesRealTime = true});
    return wait;
}

// All requests share one spinner.
std::shared_ptr<void> NetworkFeedback::showSpinnerWhileHeld() {
    if (std::shared_ptr<void> spinner = spinner_.lock()) return spinner;
    Node& plate =
        overlay().addChild(std::make_unique<Picture>("plate/tip", Size{120, 120}), {.parentAnchor = Point{0.5f, 0.5f}});
    plate.setName("spinner");
    plate.addChild(std::make_unique<Effect>("jiazai"),
                   {.parentAnchor = Point{0.5f, 0.5f}, .anchor = Point{0.5f, 0.5f}});
    const std::shared_ptr<void> spinner(nullptr, [shown = WeakRef<Node>(plate)](void*) {
        if (shown) shown->destroy();
    });
    spinner_ = spinner;
    return spinner;
}

void NetworkFeedback::showMessage(const std::string& text) {
    showToast(text);
}

void NetworkFeedback::showSessionEnded(const std::string& text) {
    // Several requests may fail at the end of a session.
    if (sessionOverPopup_) return;
    sessionOverPopup_ = showAlert(text, [this] {
        if (onSessionOverRead_) onSessionOverRead_();
    });
}

void NetworkFeedback::endTimedInputBlocks() {
    postNotice(NoticeKey::removeGuideMask);
}

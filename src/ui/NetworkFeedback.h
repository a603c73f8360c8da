#pragma once
#include "engine/Control.h"
#include "engine/Scope.h"
#include "net/RequestFeedback.h"

// Shows the player the state of requests: it blocks input while one is under way, shows a spinner if it takes long, and
// reports errors.
class NetworkFeedback : public RequestFeedback {
public:
    // `onSessionOverRead` is called when the player has read that the session is over.
    explicit NetworkFeedback(Scope::Handler onSessionOverRead) : onSessionOverRead_(std::move(onSessionOverRead)) {}

    std::shared_ptr<void> showWaitingWhileHeld() override;
    void showMessage(const std::string& text) override;
    void showSessionEnded(const std::string& text) override;
    void endTimedInputBlocks() override;

private:
    std::shared_ptr<void> showSpinnerWhileHeld();

    Scope::Handler onSessionOverRead_;
    Scope scope_;
    std::weak_ptr<void> spinner_;
    WeakRef<Node> sessionOverPopup_;
};

#pragma once
#include "engine/Control.h"
#include "engine/Scope.h"
#include "net/RequestFeedback.h"

// What the player sees of requests: nothing at first, though the screen takes no touches; a spinner once it takes long;
// and a word about what went wrong. It is for `setRequestFeedback`.
class NetworkFeedback : public RequestFeedback {
public:
    explicit NetworkFeedback(Scope::Handler onSessionOver)
        : onSessionOver_(std::move(onSessionOver)) {}  // once the session is over

    std::shared_ptr<void> showWaiting() override;
    void showMessage(const std::string& text) override;
    void showSessionEnded(const std::string& text) override;
    void unblockScreen() override;

private:
    InputBlock showSpinner();

    Scope::Handler onSessionOver_;
    Scope timers_;
    std::weak_ptr<void> spinner_;
    WeakRef<Node> sessionOverPopup_;
};

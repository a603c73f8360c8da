#pragma once
#include <memory>
#include <string>

// Shows the player that requests are under way or have failed. This base class shows nothing; `NetworkFeedback` in
// src/ui is the real one.
class RequestFeedback {
public:
    virtual ~RequestFeedback() = default;
    // The request is under way until the last copy of the result is gone.
    virtual std::shared_ptr<void> showWaitingWhileHeld() { return {}; }
    virtual void showMessage(const std::string&) {}
    // Shows an alert whose button leads back to the version check.
    virtual void showSessionEnded(const std::string&) {}
    // Ends the timed blocks of `blockScreenInput`. Called when a request has failed.
    virtual void endTimedInputBlocks() {}
};

void setRequestFeedback(std::unique_ptr<RequestFeedback> feedback);

#pragma once
#include <memory>
#include <string>

// What the player sees of requests. The toolkit gives the real one; this one shows nothing.
class RequestFeedback {
public:
    virtual ~RequestFeedback() = default;
    virtual std::shared_ptr<void> showWaiting() { return {}; }  // a request starts, and ends with the last copy of this
    virtual void showMessage(const std::string&) {}             // a passing message
    virtual void showSessionEnded(const std::string&) {}        // an alert whose button leads back to the version check
    virtual void unblockScreen() {}  // a request failed: whatever covers or locks the screen until its answer goes
};

void setRequestFeedback(std::unique_ptr<RequestFeedback> feedback);

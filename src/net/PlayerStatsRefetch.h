#pragma once
#include "engine/Context.h"
#include "engine/Scope.h"
#include "net/Sender.h"

// Brings the player's money, level, stamina and badges up to date in the background. The sender of requests uses it
// after each request that was rejected or got lost, since the known values may be the reason.
class PlayerStatsRefetch {
public:
    // Call this after a reply that has changed more than it tells.
    void refetch(std::function<void(const RequestError&)> onFirstFailure = {});
    // Does nothing while a request for this is under way.
    void refetchIfOutdated() { refetchIfOutdated({}); }
    void stop() {
        scope_.cancelAll();
        lastRequestNumber_ = 0;
    }

private:
    void refetchIfOutdated(std::function<void(const RequestError&)> onFirstFailure);

    Scope scope_;
    TaskHandle retryTimer_;
    long lastRequestNumber_ = 0;
};

inline PlayerStatsRefetch& playerStatsRefetch() {
    return context().model<PlayerStatsRefetch>();
}

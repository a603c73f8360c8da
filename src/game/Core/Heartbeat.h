#pragma once
#include "engine/Context.h"
#include "engine/Scope.h"

// Keeps in touch with the server while the player is logged in: it fetches news, the server's time and the player's
// data at regular intervals.
class Heartbeat {
public:
    void startAndFetchNews();
    void stopAndClearNews();

private:
    void sendHeartbeatWhenIdle();

    Scope timers_;
};

inline Heartbeat& heartbeat() {
    return context().service<Heartbeat>();
}

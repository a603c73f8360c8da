#pragma once
#include "engine/Context.h"
#include "engine/Scope.h"
#include "net/PlayerStatsRefetch.h"

// Keeps in touch with the server while the player is logged in: it fetches news, the server's time and the player's
// data at regular intervals.
class Heartbeat {
public:
    void startAndFetchNews();
    void stopAndClearNews();

    // Requests the player's money, level, stamina and badges in the background. Call it after actions that change more
    // than their reply contains.
    void refetchPlayerStats(std::function<void(const RequestError&)> onFailure = {}) {
        playerStatsRefetch().refetch(std::move(onFailure));
    }

private:
    void sendHeartbeat();

    Scope timers_;
};

inline Heartbeat& heartbeat() {
    return context().service<Heartbeat>();
}

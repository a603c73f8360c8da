#pragma once
#include "engine/Context.h"
#include "engine/Scope.h"
#include "net/PlayerRefresh.h"

// Keeps in touch with the server while somebody plays: now and then it brings the news, the server's clock, and what
// has changed by itself. A beat that is lost says nothing; the next one will do.
class Heartbeat {
public:
    void start();  // after the login
    void stop();   // at the logout

    // In the background: how the player stands now, with money, level, stamina and badges. For after whatever has
    // changed more than its answer tells; what was refused or got lost is looked up by itself.
    void refetchPlayer(std::function<void(const RequestError&)> onFailure = {}) {
        playerRefresh().refetch(std::move(onFailure));
    }

private:
    void sendHeartbeat();

    Scope timers_;
};

inline Heartbeat& heartbeat() {
    return context().service<Heartbeat>();
}

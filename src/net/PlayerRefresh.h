#pragma once
#include "engine/Context.h"
#include "engine/Scope.h"
#include "net/Sender.h"

// Finds out in the background how the player stands: money, level, stamina, badges. The sender does so by itself after
// whatever was refused, since his figures may have been old, and after whatever got lost on the way.
class PlayerRefresh {
public:
    void refetch(
        std::function<void(const RequestError&)> onFailure = {});  // something has changed more than its answer told
    void refetchIfOutdated() {
        refetchIfOutdated({});
    }  // if anything is outdated and nobody has asked since; until an answer has told it
    void stop() { scope_.cancelAll(); }

private:
    void refetchIfOutdated(std::function<void(const RequestError&)> onFailure);

    Scope scope_;
    TaskHandle retry_;
    long requestNumber_ = 0;
};

inline PlayerRefresh& playerRefresh() {
    return context().model<PlayerRefresh>();
}

#pragma once
#include "engine/Context.h"
#include "engine/Scope.h"
#include "net/Sender.h"

// Finds out in the background how the player stands: money, level, stamina, badges. The sender does so by itself after
// whatever was refused, since his figures may have been old, and after whatever got lost on the way.
class Standing {
public:
    void ask(std::function<void(const Refusal&)> failed = {});  // something has changed more than its answer told
    void renew() { renew({}); }  // if anything is outdated and nobody has asked since; until an answer has told it
    void stop() { asking_.end(); }

private:
    void renew(std::function<void(const Refusal&)> failed);

    Scope asking_;
    Running again_;
    long asked_ = 0;
};

inline Standing& standing() {
    return context().model<Standing>();
}

/*
 * Keeps handlers in a queue shared through the context and runs them in order, each tied to its
 * owner and to the control that was active.
 */
#include "engine/PendingCalls.h"

#include "engine/Control.h"
#include "engine/HandlerErrors.h"

namespace {
struct PendingCalls {
    std::vector<Scope::Handler> handlers;
};
}  // namespace

void callAfterCurrentHandler(Scope& owner, Scope::Handler handler) {
    // The reference is weak because the control may be gone by then; the handler then runs without
    // it.
    const WeakRef<Control> activeControl = Control::ofRunningHandler();
    context().service<PendingCalls>().handlers.push_back(
        owner.onlyWhileAlive([handler = std::move(handler), activeControl,
                              inputBlock = activeControl ? activeControl->blockInput() : InputBlock()] {
            activeControl ? activeControl->runHandlerAndTrackControl(handler) : handler();
        }));
}

bool runCallsDeferredByHandlers() {
    // Calls queued by these handlers wait for the next run.
    const auto handlers = std::exchange(context().service<PendingCalls>().handlers, {});
    for (const Scope::Handler& handler : handlers) callAndRecordException(handler);
    return !handlers.empty();
}

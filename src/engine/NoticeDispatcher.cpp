/*
 * Hands each posted notice to the listeners registered under its name. A listener whose host is
 * outside the active scene keeps the data and waits in deferredListeners_ until deliverDeferred
 * finds the host active. The map and that queue share ownership of the listeners.
 */
#include "engine/NoticeDispatcher.h"

#include <utility>

#include "engine/HandlerErrors.h"

bool NoticeDispatcher::hasEnded(const std::shared_ptr<Listener>& listener) {
    return !listener->isOwnerAlive();
}

void NoticeDispatcher::addListener(std::string notice, Scope::AliveCheck isOwnerAlive, Node* hostToWaitFor,
                                   std::function<void(const std::any&)> handler) {
    auto& listeners = listenersByNotice_[std::move(notice)];
    std::erase_if(listeners, hasEnded);
    listeners.push_back(
        std::make_shared<Listener>(Listener{std::move(isOwnerAlive), hostToWaitFor, std::move(handler), {}, false}));
}

void NoticeDispatcher::post(const std::string& notice, const std::any& data) {
    const auto found = listenersByNotice_.find(notice);
    if (found == listenersByNotice_.end()) return;
    std::erase_if(found->second, hasEnded);
    // Handlers may add listeners or post again and so change the vector, hence the loop over a
    // copy.
    const auto currentListeners = found->second;
    for (const auto& listener : currentListeners) {
        if (!listener->isOwnerAlive()) continue;
        if (!listener->hostToWaitFor || listener->hostToWaitFor->isInActiveScene()) {
            callAndRecordException([&] { listener->handler(data); });
        } else {
            // Later data replaces earlier data, so two posts during the wait lead to one call.
            listener->deferredData = data;
            if (!std::exchange(listener->hasDeferredNotice, true)) deferredListeners_.push_back(listener);
        }
    }
}

void NoticeDispatcher::deliverDeferred() {
    // The member starts empty again and collects whatever has to wait for the next call.
    for (const auto& listener : std::exchange(deferredListeners_, {})) {
        if (!listener->isOwnerAlive()) continue;
        if (!listener->hostToWaitFor->isInActiveScene()) {
            deferredListeners_.push_back(listener);
            continue;
        }
        listener->hasDeferredNotice = false;
        const std::any data = std::move(listener->deferredData);
        callAndRecordException([&] { listener->handler(data); });
    }
}

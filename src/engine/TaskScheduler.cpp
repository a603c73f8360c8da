#include "engine/TaskScheduler.h"

#include <algorithm>
#include <utility>

#include "engine/HandlerErrors.h"

bool Task::canRunNow() const {
    if (!host) return true;
    return host->isInActiveScene() || (timing.runsWhileCovered && host->wasEverInActiveScene());
}

std::weak_ptr<Task> TaskScheduler::start(std::shared_ptr<Task> task) {
    tasks_.push_back(task);
    return task;
}

// Tasks that a handler starts wait for the next frame. Those that it stops do not run any more.
void TaskScheduler::advanceTasks(double elapsedGameSeconds, double elapsedRealSeconds) {
    const std::size_t count = tasks_.size();
    std::size_t keptCount = 0;
    for (std::size_t i = 0; i < count; ++i) {
        const std::shared_ptr<Task> task = tasks_[i];
        bool isUnfinished = false;
        callSafely([&] {
            isUnfinished = task->isOwnerAlive() && (!task->canRunNow() || task->advanceAndTestUnfinished(
                                                                              elapsedGameSeconds, elapsedRealSeconds));
        });
        if (isUnfinished) tasks_[keptCount++] = task;
    }
    tasks_.erase(tasks_.begin() + std::ptrdiff_t(keptCount), tasks_.begin() + std::ptrdiff_t(count));
}

void TaskScheduler::applyFirstStates() {
    const std::size_t count = tasks_.size();  // An action may start others.
    for (std::size_t i = 0; i < count; ++i) {
        const std::shared_ptr<Task> task = tasks_[i];
        callSafely([&] {
            if (task->isOwnerAlive() && task->canRunNow()) task->applyFirstState();
        });
    }
}

double TaskScheduler::secondsUntilDue() const {
    double minSeconds = std::numeric_limits<double>::infinity();
    for (const auto& task : tasks_)
        if (task->isOwnerAlive() && task->canRunNow()) minSeconds = std::min(minSeconds, task->secondsUntilDue());
    return minSeconds;
}

bool TaskScheduler::isAnimating(const Node& node) const {
    return std::any_of(tasks_.begin(), tasks_.end(), [&](const auto& task) {
        const Node* animated = task->isOwnerAlive() && task->canRunNow() ? task->animatedNode() : nullptr;
        return animated && node.isSelfOrDescendantOf(*animated);
    });
}

bool NoticeDispatcher::hasEnded(const std::shared_ptr<Listener>& listener) {
    return !listener->isOwnerAlive();
}

void NoticeDispatcher::addListener(std::string notice, Scope::AliveCheck isOwnerAlive, Node* host,
                                   std::function<void(const std::any&)> handler) {
    auto& listeners = listenersByNotice_[std::move(notice)];
    std::erase_if(listeners, hasEnded);
    listeners.push_back(
        std::make_shared<Listener>(Listener{std::move(isOwnerAlive), host, std::move(handler), {}, false}));
}

void NoticeDispatcher::post(const std::string& notice, const std::any& data) {
    const auto found = listenersByNotice_.find(notice);
    if (found == listenersByNotice_.end()) return;
    std::erase_if(found->second, hasEnded);
    const auto currentListeners = found->second;
    for (const auto& listener : currentListeners) {
        if (!listener->isOwnerAlive()) continue;
        if (!listener->host || listener->host->isInActiveScene()) {
            callSafely([&] { listener->handler(data); });
        } else {
            listener->deferredData = data;
            if (!std::exchange(listener->hasDeferredNotice, true)) deferredListeners_.push_back(listener);
        }
    }
}

void NoticeDispatcher::deliverDeferred() {
    for (const auto& listener : std::exchange(deferredListeners_, {})) {
        if (!listener->isOwnerAlive()) continue;
        if (!listener->host->isInActiveScene()) {
            deferredListeners_.push_back(listener);
            continue;
        }
        listener->hasDeferredNotice = false;
        const std::any data = std::move(listener->deferredData);
        callSafely([&] { listener->handler(data); });
    }
}

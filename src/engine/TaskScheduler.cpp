/*
 * Steps the running timers and actions frame by frame and answers questions about them. A task
 * that may not run now, for example because its scene is not active, keeps its place without being
 * advanced, while one whose owner is gone is dropped. Tasks can start others while they run, so
 * advanceTasks and applyFirstStates fix their count beforehand.
 */
#include "engine/TaskScheduler.h"

#include <algorithm>

#include "engine/HandlerErrors.h"

// The owner is tested first, so that the raw pointer host is not followed once the owner is gone.
bool Task::canRunNow() const {
    if (!isOwnerAlive()) return false;
    if (!host) return true;
    return host->isInActiveScene() || (options.runsBelowOtherScenes && host->wasEverInActiveScene());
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
        // A copy of the pointer, since a newly started task can make tasks_ reallocate.
        const std::shared_ptr<Task> task = tasks_[i];
        bool isUnfinished = false;
        callAndRecordException([&] {
            isUnfinished = task->isOwnerAlive() && (!task->canRunNow() || task->advanceAndTestUnfinished(
                                                                              elapsedGameSeconds, elapsedRealSeconds));
        });
        if (isUnfinished) tasks_[keptCount++] = task;
    }
    // If 3 of 5 tasks are kept and one was started meanwhile, indices 3 and 4 go and the new task
    // moves to 3.
    tasks_.erase(tasks_.begin() + std::ptrdiff_t(keptCount), tasks_.begin() + std::ptrdiff_t(count));
}

void TaskScheduler::applyFirstStates() {
    const std::size_t count = tasks_.size();  // An action may start others.
    for (std::size_t i = 0; i < count; ++i) {
        const std::shared_ptr<Task> task = tasks_[i];
        callAndRecordException([&] {
            if (task->canRunNow()) task->applyFirstState();
        });
    }
}

double TaskScheduler::secondsUntilDue() const {
    double minSeconds = std::numeric_limits<double>::infinity();
    for (const auto& task : tasks_)
        if (task->canRunNow()) minSeconds = std::min(minSeconds, task->secondsUntilDue());
    return minSeconds;
}

bool TaskScheduler::isNodeOrAncestorAnimated(const Node& node) const {
    return std::any_of(tasks_.begin(), tasks_.end(), [&](const auto& task) {
        const Node* animated = task->canRunNow() ? task->animatedNode() : nullptr;
        return animated && node.isSelfOrDescendantOf(*animated);
    });
}

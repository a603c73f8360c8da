#include "engine/Scope.h"

#include <algorithm>

#include "engine/HandlerErrors.h"
#include "engine/TaskScheduler.h"

namespace {

struct Timer : Task {
    Timer(Scope::AliveCheck ownerCheck, Node* hostNode, Timing taskTiming, double intervalSeconds, bool isRepeating,
          Scope::Handler timerHandler)
        : Task(std::move(ownerCheck), hostNode, taskTiming),
          repeatSeconds(intervalSeconds),
          secondsLeft(intervalSeconds),
          repeats(isRepeating),
          handler(std::move(timerHandler)) {}

    bool advance(double elapsedGameSeconds, double elapsedRealSeconds) override {
        if (isStopped) return false;
        secondsLeft -=
            timing.usesRealTime ? elapsedRealSeconds : elapsedGameSeconds * (host ? host->totalTimeScale() : 1);
        while (secondsLeft <= 1e-9) {
            if (!repeats) {
                handler();
                return false;
            }
            secondsLeft += repeatSeconds;
            const bool runsOncePerFrame = timing.usesRealTime || repeatSeconds <= 0;
            if (runsOncePerFrame) secondsLeft = std::max(secondsLeft, repeatSeconds <= 0 ? 0 : 1e-6);
            handler();
            if (isStopped || !isOwnerAlive()) return false;
            if (runsOncePerFrame) break;
        }
        return true;
    }
    double secondsUntilDue() const override { return std::max(0.0, secondsLeft); }

    double repeatSeconds, secondsLeft;
    bool repeats;
    Scope::Handler handler;
};

struct ScopedTarget : ActionTarget {
    ScopedTarget(Node& targetNode, const Scope::AliveCheck& ownerCheck)
        : ActionTarget(targetNode), isOwnerAlive(ownerCheck) {}
    bool isOwnerGone() const override { return !isOwnerAlive(); }
    const Scope::AliveCheck& isOwnerAlive;
};

struct ActionTask : Task {
    ActionTask(Scope::AliveCheck ownerCheck, Node* hostNode, Timing taskTiming, Node& movedNode, const Action& action,
               Scope::Handler finishedHandler)
        : Task(std::move(ownerCheck), hostNode, taskTiming),
          actionTarget(movedNode, isOwnerAlive),
          node(movedNode),
          actionRun(action.startRun()),
          onFinished(std::move(finishedHandler)),
          channel(action.exclusiveGroup()) {}

    bool advance(double elapsedGameSeconds, double) override {
        if (!actionTarget.isStoppedOrGone() && !hasEnded) {
            if (!mayMove()) return true;
            hasBegun = true;
            if (actionRun->advance(actionTarget, elapsedGameSeconds * node->totalTimeScale()) < 0 &&
                !actionTarget.isStoppedOrGone())
                return true;
        }
        if (actionTarget.isStoppedOrGone() && !actionRun->finishEarly(actionTarget)) return false;
        if (onFinished && isOwnerAlive()) onFinished();
        return false;
    }
    void takeFirstPose() override {
        if (hasBegun || actionTarget.isStoppedOrGone() || !mayMove()) return;
        hasBegun = true;
        hasEnded = actionRun->advance(actionTarget, 0) >= 0;  // the next step reports it
    }
    bool mayMove() const { return node->isInActiveScene() || timing.runsWhileCovered; }
    double secondsUntilDue() const override { return 0; }
    void stop() override { actionTarget.wasStopped = true; }
    const Node* animatedNode() const override { return node.get(); }

    ScopedTarget actionTarget;
    WeakRef<Node> node;
    std::unique_ptr<ActionRun> actionRun;
    Scope::Handler onFinished;
    std::string channel;
    bool hasBegun = false, hasEnded = false;
};

}  // namespace

void TaskHandle::stop() {
    if (const auto task = task_.lock()) task->stop();
}

bool TaskHandle::isRunning() const {
    const auto task = task_.lock();
    return task && !task->isStopped && task->isOwnerAlive();
}

TaskHandle Scope::runEvery(double seconds, Handler handler, Timing timing) {
    return TaskHandle(
        taskScheduler().start(std::make_shared<Timer>(aliveCheck(), host_, timing, seconds, true, std::move(handler))));
}

TaskHandle Scope::runAfter(double seconds, Handler handler, Timing timing) {
    return TaskHandle(taskScheduler().start(
        std::make_shared<Timer>(aliveCheck(), host_, timing, seconds, false, std::move(handler))));
}

TaskHandle Scope::runAction(Node& node, const Action& action, Handler onFinished, Timing timing) {
    if (!action.exclusiveGroup().empty())
        for (const auto& task : taskScheduler().allTasks())
            if (auto* running = dynamic_cast<ActionTask*>(task.get()))
                if (running->node.get() == &node && running->channel == action.exclusiveGroup()) running->stop();
    auto task = std::make_shared<ActionTask>(aliveCheck(), host_, timing, node, action, std::move(onFinished));
    // A movement of an effect takes its first pose now: its first step may come only after the next picture.
    if (!action.exclusiveGroup().empty()) task->actionRun->advance(task->actionTarget, 0);
    return TaskHandle(taskScheduler().start(std::move(task)));
}

void Scope::stopActions(Node& node) {
    for (const auto& task : taskScheduler().allTasks())
        if (auto* run = dynamic_cast<ActionTask*>(task.get()))
            if (run->node.get() == &node && run->isOwnerAlive.scopeToken.lock() == aliveToken_) run->stop();
}

void Scope::addNoticeHandler(std::string notice, std::function<void(const std::any&)> handler) {
    noticeDispatcher().addListener(std::move(notice), aliveCheck(), host_, std::move(handler));
}

void postNotice(const std::string& notice, const std::any& data) {
    noticeDispatcher().post(notice, data);
}

bool Task::canRunNow() const {
    if (!host) return true;
    return host->isInActiveScene() || (timing.runsWhileCovered && host->wasEverInActiveScene());
}

std::weak_ptr<Task> TaskScheduler::start(std::shared_ptr<Task> task) {
    tasks_.push_back(task);
    return task;
}

// What a handler starts waits for the next frame; what it ends is passed over at once.
void TaskScheduler::advanceTasks(double elapsedGameSeconds, double elapsedRealSeconds) {
    const std::size_t count = tasks_.size();
    std::size_t keptCount = 0;
    for (std::size_t i = 0; i < count; ++i) {
        const std::shared_ptr<Task> task = tasks_[i];
        bool isUnfinished = false;
        callSafely([&] {
            isUnfinished =
                task->isOwnerAlive() && (!task->canRunNow() || task->advance(elapsedGameSeconds, elapsedRealSeconds));
        });
        if (isUnfinished) tasks_[keptCount++] = task;
    }
    tasks_.erase(tasks_.begin() + std::ptrdiff_t(keptCount), tasks_.begin() + std::ptrdiff_t(count));
}

void TaskScheduler::takeFirstPoses() {
    const std::size_t count = tasks_.size();  // an action may start others
    for (std::size_t i = 0; i < count; ++i) {
        const std::shared_ptr<Task> task = tasks_[i];
        callSafely([&] {
            if (task->isOwnerAlive() && task->canRunNow()) task->takeFirstPose();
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
        const Node* actor = task->isOwnerAlive() && task->canRunNow() ? task->animatedNode() : nullptr;
        return actor && node.isWithin(*actor);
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

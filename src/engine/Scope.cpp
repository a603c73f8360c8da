/*
 * Turns requests for timers and actions into tasks for the scheduler, which advances them by the
 * elapsed game and real time until they report that they are finished. A task holds an alive check
 * rather than its scope, so a scope needs no list of its tasks: once it is destroyed or cancelled,
 * the check fails and the handlers are no longer called. Handles refer to tasks weakly and do not
 * keep them alive.
 */
#include "engine/Scope.h"

#include <algorithm>

#include "engine/NoticeDispatcher.h"
#include "engine/TaskScheduler.h"

namespace {

struct Timer : Task {
    Timer(Scope::AliveCheck ownerCheck, Node* hostNode, TaskOptions taskOptions, double intervalSeconds,
          bool isRepeating, Scope::Handler timerHandler)
        : Task(std::move(ownerCheck), hostNode, taskOptions),
          repeatSeconds(intervalSeconds),
          secondsLeft(intervalSeconds),
          repeats(isRepeating),
          handler(std::move(timerHandler)) {}

    // Counts down and returns false once the timer is finished. With an interval of 0.1 s, a
    // game-time step of 0.35 s leaves -0.25 s, so the handler runs three times and 0.05 s remain.
    bool advanceAndTestUnfinished(double elapsedGameSeconds, double elapsedRealSeconds) override {
        if (isStopped) return false;
        secondsLeft -=
            options.usesRealTime ? elapsedRealSeconds : elapsedGameSeconds * (host ? host->totalTimeScale() : 1);
        while (secondsLeft <= 1e-9) {
            if (!repeats) {
                handler();
                return false;
            }
            secondsLeft += repeatSeconds;
            // In these cases the backlog is dropped: a late real-time timer is due again in the
            // next frame, but not twice in this one. An interval of zero would otherwise keep the
            // loop running forever.
            const bool runsOncePerFrame = options.usesRealTime || repeatSeconds <= 0;
            if (runsOncePerFrame) secondsLeft = std::max(secondsLeft, repeatSeconds <= 0 ? 0 : 1e-6);
            handler();
            // The handler may have stopped this timer or destroyed its scope, which must prevent
            // further catch-up calls.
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
    // Refers to the check stored in the task, so this target must not outlive the task that
    // contains it.
    const Scope::AliveCheck& isOwnerAlive;
};

struct ActionTask : Task {
    ActionTask(Scope::AliveCheck ownerCheck, Node* hostNode, TaskOptions taskOptions, Node& targetNode,
               const Action& action, Scope::Handler finishedHandler)
        : Task(std::move(ownerCheck), hostNode, taskOptions),
          actionTarget(targetNode, isOwnerAlive),
          node(targetNode),
          actionRun(action.startRun()),
          onFinishedOrStopped(std::move(finishedHandler)),
          exclusiveGroup(action.exclusiveGroup()) {}

    // Advances the action, or only reports its end if it was stopped or its first state already
    // finished it. A stopped action is dealt with even while its scene is covered, because that
    // test precedes `canAnimate`.
    bool advanceAndTestUnfinished(double elapsedGameSeconds, double elapsedRealSeconds) override {
        if (!actionTarget.isStoppedOrGone() && !hasEnded) {
            if (!canAnimate()) return true;
            hasBegun = true;
            const double elapsedSeconds =
                options.usesRealTime ? elapsedRealSeconds : elapsedGameSeconds * node->totalTimeScale();
            // The step itself can stop the action or remove its node, hence the second test.
            if (!actionRun->advanceAndGetSecondsSinceEnd(actionTarget, elapsedSeconds) &&
                !actionTarget.isStoppedOrGone())
                return true;
        }
        if (actionTarget.isStoppedOrGone()) {
            actionRun->onStopped(actionTarget);
            if (actionRun->isEndless()) return false;  // The end of an endless action is not reported.
        }
        if (onFinishedOrStopped && isOwnerAlive()) onFinishedOrStopped();
        return false;
    }
    void applyFirstState() override {
        if (hasBegun || actionTarget.isStoppedOrGone() || !canAnimate()) return;
        hasBegun = true;
        // `advanceAndTestUnfinished` calls `onFinishedOrStopped` in the next frame.
        hasEnded = actionRun->advanceAndGetSecondsSinceEnd(actionTarget, 0).has_value();
    }
    bool canAnimate() const { return node->isInActiveScene() || options.runsBelowOtherScenes; }
    double secondsUntilDue() const override { return 0; }
    // The finished handler is not called here but when the task is advanced next.
    void stop() override {
        Task::stop();
        actionTarget.wasStopped = true;
    }
    const Node* animatedNode() const override { return node.get(); }

    ScopedTarget actionTarget;
    WeakRef<Node> node;
    std::unique_ptr<ActionRun> actionRun;
    Scope::Handler onFinishedOrStopped;
    std::string exclusiveGroup;
    bool hasBegun = false, hasEnded = false;
};

}  // namespace

void TaskHandle::stop() {
    if (const auto task = task_.lock()) task->stop();
}

bool TaskHandle::isRunning() const {
    const auto task = task_.lock();
    // The scheduler may still hold a task whose scope has ended, so the owner is checked as well.
    return task && !task->isStopped && task->isOwnerAlive();
}

TaskHandle Scope::runEvery(double seconds, Handler handler, TaskOptions taskOptions) {
    return TaskHandle(taskScheduler().start(
        std::make_shared<Timer>(aliveCheck(), host_, taskOptions, seconds, true, std::move(handler))));
}

TaskHandle Scope::runAfter(double seconds, Handler handler, TaskOptions taskOptions) {
    return TaskHandle(taskScheduler().start(
        std::make_shared<Timer>(aliveCheck(), host_, taskOptions, seconds, false, std::move(handler))));
}

TaskHandle Scope::runAction(Node& node, const Action& action, Handler onFinishedOrStopped, TaskOptions taskOptions) {
    // Replaces running actions of the same group on this node, whichever scope started them.
    // Actions without a group run side by side.
    if (!action.exclusiveGroup().empty())
        for (const auto& task : taskScheduler().allTasks())
            if (auto* running = dynamic_cast<ActionTask*>(task.get()))
                if (running->node.get() == &node && running->exclusiveGroup == action.exclusiveGroup()) running->stop();
    auto task =
        std::make_shared<ActionTask>(aliveCheck(), host_, taskOptions, node, action, std::move(onFinishedOrStopped));
    // Actions with an exclusive group apply their first state now, since the next frame may be drawn before they
    // advance.
    if (!action.exclusiveGroup().empty()) task->actionRun->advanceAndGetSecondsSinceEnd(task->actionTarget, 0);
    return TaskHandle(taskScheduler().start(std::move(task)));
}

// `cancelAll` replaces the token, so actions started before it no longer match. An expired token
// yields null, which never equals the scope's current one.
void Scope::stopOwnActions(Node& node) {
    for (const auto& task : taskScheduler().allTasks())
        if (auto* running = dynamic_cast<ActionTask*>(task.get()))
            if (running->node.get() == &node && running->isOwnerAlive.scopeToken.lock() == tokenUntilCancelAll_)
                running->stop();
}

void Scope::addNoticeHandler(std::string notice, std::function<void(const std::any&)> handler) {
    noticeDispatcher().addListener(std::move(notice), aliveCheck(), host_, std::move(handler));
}

void postNotice(const std::string& notice, const std::any& data) {
    noticeDispatcher().post(notice, data);
}

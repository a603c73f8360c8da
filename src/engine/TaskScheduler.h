#pragma once
#include <limits>
#include <memory>
#include <vector>

#include "engine/Context.h"
#include "engine/Scope.h"

// A running timer or action.
struct Task {
    Task(Scope::AliveCheck ownerCheck, Node* hostNode, TaskOptions taskOptions)
        : isOwnerAlive(std::move(ownerCheck)), host(hostNode), options(taskOptions) {}
    virtual ~Task() = default;
    // Returns false when the task has ended.
    virtual bool advanceAndTestUnfinished(double elapsedGameSeconds, double elapsedRealSeconds) = 0;
    virtual double secondsUntilDue() const = 0;
    virtual void stop() { isStopped = true; }
    virtual void applyFirstState() {}  // Applies the first state of an action before its node is drawn.
    virtual const Node* animatedNode() const { return nullptr; }  // Null for timers.
    bool canRunNow() const;

    Scope::AliveCheck isOwnerAlive;
    Node* host;
    TaskOptions options;
    bool isStopped = false;
};

// Runs all timers and actions. `App` advances them once a frame.
class TaskScheduler {
public:
    std::weak_ptr<Task> start(std::shared_ptr<Task> task);
    void advanceTasks(double elapsedGameSeconds, double elapsedRealSeconds);
    // Applies the first state of the actions that were started since `advanceTasks`, before the frame is drawn.
    void applyFirstStates();
    double secondsUntilDue() const;  // Infinite if no task can run.
    std::size_t taskCount() const { return tasks_.size(); }
    const std::vector<std::shared_ptr<Task>>& allTasks() const { return tasks_; }
    bool isNodeOrAncestorAnimated(const Node& node) const;

private:
    std::vector<std::shared_ptr<Task>> tasks_;
};

inline TaskScheduler& taskScheduler() {
    return context().service<TaskScheduler>();
}

#pragma once
#include <any>
#include <limits>
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/Context.h"
#include "engine/Scope.h"

// One timer or one action under way.
struct Task {
    Task(Scope::AliveCheck ownerCheck, Node* hostNode, Timing taskTiming)
        : isOwnerAlive(std::move(ownerCheck)), host(hostNode), timing(taskTiming) {}
    virtual ~Task() = default;
    virtual bool advance(double elapsedGameSeconds, double elapsedRealSeconds) = 0;  // false once it is over
    virtual double secondsUntilDue() const = 0;                                      // seconds until it needs a step
    virtual void stop() { isStopped = true; }
    virtual void takeFirstPose() {}                               // of an action, before anybody sees its node
    virtual const Node* animatedNode() const { return nullptr; }  // that it moves
    bool canRunNow() const;

    Scope::AliveCheck isOwnerAlive;
    Node* host;
    Timing timing;
    bool isStopped = false;
};

// All timers and actions, stepped once a frame.
class TaskScheduler {
public:
    std::weak_ptr<Task> start(std::shared_ptr<Task> task);
    void advanceTasks(double elapsedGameSeconds, double elapsedRealSeconds);
    void takeFirstPoses();  // of the actions that were started since the last step
    double secondsUntilDue() const;
    std::size_t taskCount() const { return tasks_.size(); }
    const std::vector<std::shared_ptr<Task>>& allTasks() const { return tasks_; }
    bool isAnimating(const Node& node) const;  // it, or something around it

private:
    std::vector<std::shared_ptr<Task>> tasks_;
};

inline TaskScheduler& taskScheduler() {
    return context().service<TaskScheduler>();
}

class NoticeDispatcher {
public:
    void addListener(std::string notice, Scope::AliveCheck isOwnerAlive, Node* host,
                     std::function<void(const std::any&)> handler);
    void post(const std::string& notice, const std::any& data);
    void deliverDeferred();  // to those that are back on the stage

private:
    struct Listener {
        Scope::AliveCheck isOwnerAlive;
        Node* host;
        std::function<void(const std::any&)> handler;
        std::any deferredData;
        bool hasDeferredNotice = false;
    };
    static bool hasEnded(const std::shared_ptr<Listener>& listener);

    std::unordered_map<std::string, std::vector<std::shared_ptr<Listener>>> listenersByNotice_;
    std::vector<std::shared_ptr<Listener>> deferredListeners_;
};

inline NoticeDispatcher& noticeDispatcher() {
    return context().service<NoticeDispatcher>();
}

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
    Task(Scope::Watch watching, Node* on, Timing when) : watch(std::move(watching)), host(on), timing(when) {}
    virtual ~Task() = default;
    virtual bool step(double game, double real) = 0;  // false once it is over
    virtual double due() const = 0;                   // seconds until it needs a step
    virtual void stop() { stopped = true; }
    virtual void takeFirstPose() {}                        // of an action, before anybody sees its node
    virtual const Node* actor() const { return nullptr; }  // that it moves
    bool awake() const;

    Scope::Watch watch;
    Node* host;
    Timing timing;
    bool stopped = false;
};

// All timers and actions, stepped once a frame.
class Tasks {
public:
    std::weak_ptr<Task> start(std::shared_ptr<Task> task);
    void step(double game, double real);
    void takeFirstPoses();  // of the actions that were started since the last step
    double due() const;
    std::size_t count() const { return tasks_.size(); }
    const std::vector<std::shared_ptr<Task>>& all() const { return tasks_; }
    bool moves(const Node& node) const;  // it, or something around it

private:
    std::vector<std::shared_ptr<Task>> tasks_;
};

inline Tasks& tasks() {
    return context().service<Tasks>();
}

class Notices {
public:
    void listen(std::string notice, Scope::Watch watch, Node* host, std::function<void(const std::any&)> what);
    void post(const std::string& notice, const std::any& what);
    void deliverWaiting();  // to those that are back on the stage

private:
    struct Listener {
        Scope::Watch watch;
        Node* host;
        std::function<void(const std::any&)> what;
        std::any waiting;
        bool waits = false;
    };
    static bool isGone(const std::shared_ptr<Listener>& listener);

    std::unordered_map<std::string, std::vector<std::shared_ptr<Listener>>> listeners_;
    std::vector<std::shared_ptr<Listener>> waiting_;
};

inline Notices& notices() {
    return context().service<Notices>();
}

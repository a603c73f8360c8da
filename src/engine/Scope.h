#pragma once
#include <any>
#include <functional>
#include <memory>
#include <string>
#include <type_traits>

#include "engine/Action.h"
#include "engine/Life.h"
#include "engine/Node.h"

// When a timer or an action runs.
struct Timing {
    bool whileCovered = false;  // also while its screen lies under another
    bool real = false;          // timers only: in real time, at most once a frame; else in game time, every step
};

struct Task;

// Something that was started; it may be stopped before its scope ends.
class Running {
public:
    Running() = default;
    explicit Running(std::weak_ptr<Task> task) : task_(std::move(task)) {}
    void stop();
    bool going() const;

private:
    std::weak_ptr<Task> task_;
};

// Owns what it starts: timers, actions, notices, and whatever is guarded by it. All of it ends with the scope, or with
// `end`, also from inside one of its handlers. A scope with a host stands still while the host is off the stage.
class Scope {
public:
    using Handler = std::function<void()>;

    explicit Scope(Node* host = nullptr) : host_(host), hosted_(host) {}
    ~Scope() = default;
    Scope(const Scope&) = delete;
    Scope& operator=(const Scope&) = delete;

    void end() { alive_ = std::make_shared<char>(); }  // it may start anew

    Running every(double seconds, Handler what, Timing timing = {});
    Running after(double seconds, Handler what, Timing timing = {});

    // The end comes once, and never inside this call: when the action is over, was stopped or replaced, or its node is
    // gone.
    Running run(Node& node, const Action& action, Handler done = {}, Timing timing = {});
    void stop(Node& node);  // all that this scope runs on it

    // While the host is off the stage, also before its first entry, the last post of each notice waits for it.
    template <class F>
    void on(std::string notice, F what) {
        if constexpr (std::is_invocable_v<F&>)
            listen(std::move(notice), [what = std::move(what)](const std::any&) mutable { what(); });
        else
            listen(std::move(notice), std::move(what));
    }

    // The same function, but it does nothing once this scope is over.
    template <class F>
    auto guard(F what) const {
        return [what = std::move(what), watch = watch()]<class... A>(A&&... args) mutable {
            if (watch()) what(std::forward<A>(args)...);
        };
    }

    // Whether the scope and its host are still there.
    struct Watch {
        std::weak_ptr<void> scope, host;
        bool hosted;
        bool operator()() const { return !scope.expired() && (!hosted || !host.expired()); }
    };
    Watch watch() const { return {alive_, hosted_ ? host_->life().watch() : std::weak_ptr<void>{}, hosted_}; }

private:
    void listen(std::string notice, std::function<void(const std::any&)> what);

    std::shared_ptr<void> alive_ = std::make_shared<char>();
    Node* host_;
    bool hosted_;
};

// Tells everybody who listens now. What a handler adds hears the next one.
void post(const std::string& notice, const std::any& what = {});

// A node that starts things of its own.
class Widget : public Node, public Scope {
public:
    explicit Widget(Size size = {}) : Node(size), Scope(static_cast<Node*>(this)) {}
};

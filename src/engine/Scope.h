#pragma once
#include <any>
#include <functional>
#include <memory>
#include <string>
#include <type_traits>

#include "engine/Action.h"
#include "engine/Lifetime.h"
#include "engine/Node.h"

// When a timer or an action runs.
struct Timing {
    bool runsWhileCovered = false;  // also while its screen lies under another
    bool usesRealTime = false;      // timers only: in real time, at most once a frame; else in game time, every step
};

struct Task;

// Something that was started; it may be stopped before its scope ends.
class TaskHandle {
public:
    TaskHandle() = default;
    explicit TaskHandle(std::weak_ptr<Task> task) : task_(std::move(task)) {}
    void stop();
    bool isRunning() const;

private:
    std::weak_ptr<Task> task_;
};

// Owns what it starts: timers, actions, notices, and whatever is guarded by it. All of it ends with the scope, or with
// `end`, also from inside one of its handlers. A scope with a host stands still while the host is off the stage.
class Scope {
public:
    using Handler = std::function<void()>;

    explicit Scope(Node* host = nullptr) : host_(host), hasHost_(host) {}
    ~Scope() = default;
    Scope(const Scope&) = delete;
    Scope& operator=(const Scope&) = delete;

    void cancelAll() { aliveToken_ = std::make_shared<char>(); }  // it may start anew

    TaskHandle runEvery(double seconds, Handler handler, Timing timing = {});
    TaskHandle runAfter(double seconds, Handler handler, Timing timing = {});

    // The end comes once, and never inside this call: when the action is over, was stopped or replaced, or its node is
    // gone.
    TaskHandle runAction(Node& node, const Action& action, Handler onFinished = {}, Timing timing = {});
    void stopActions(Node& node);  // all that this scope runs on it

    // While the host is off the stage, also before its first entry, the last post of each notice waits for it.
    template <class F>
    void onNotice(std::string notice, F handler) {
        if constexpr (std::is_invocable_v<F&>)
            addNoticeHandler(std::move(notice), [handler = std::move(handler)](const std::any&) mutable { handler(); });
        else
            addNoticeHandler(std::move(notice), std::move(handler));
    }

    // The same function, but it does nothing once this scope is over.
    template <class F>
    auto onlyWhileAlive(F function) const {
        return [function = std::move(function), isAlive = aliveCheck()]<class... A>(A&&... args) mutable {
            if (isAlive()) function(std::forward<A>(args)...);
        };
    }

    // Whether the scope and its host are still there.
    struct AliveCheck {
        std::weak_ptr<void> scopeToken, hostToken;
        bool hasHost;
        bool operator()() const { return !scopeToken.expired() && (!hasHost || !hostToken.expired()); }
    };
    AliveCheck aliveCheck() const {
        return {aliveToken_, hasHost_ ? host_->lifetime().weakToken() : std::weak_ptr<void>{}, hasHost_};
    }

private:
    void addNoticeHandler(std::string notice, std::function<void(const std::any&)> handler);

    std::shared_ptr<void> aliveToken_ = std::make_shared<char>();
    Node* host_;
    bool hasHost_;
};

// Tells everybody who listens now. What a handler adds hears the next one.
void postNotice(const std::string& notice, const std::any& data = {});

// A node that starts things of its own.
class Widget : public Node, public Scope {
public:
    explicit Widget(Size size = {}) : Node(size), Scope(static_cast<Node*>(this)) {}
};

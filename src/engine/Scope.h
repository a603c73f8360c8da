#pragma once
#include <any>
#include <functional>
#include <memory>
#include <string>
#include <type_traits>

#include "engine/Action.h"
#include "engine/Lifetime.h"
#include "engine/Node.h"

struct TaskOptions {
    // If false, the task pauses while another scene covers the scope's host.
    bool runsBelowOtherScenes = false;
    // In real time, a repeating timer fires at most once a frame. In game time, it catches up on missed intervals.
    bool usesRealTime = false;
};

struct Task;

// Refers to a timer or an action, in order to stop it before its scope does.
class TaskHandle {
public:
    TaskHandle() = default;
    explicit TaskHandle(std::weak_ptr<Task> task) : task_(std::move(task)) {}
    void stop();
    bool isRunning() const;

private:
    std::weak_ptr<Task> task_;
};

// Owns timers, actions, notice handlers and callbacks. None of them is called after the scope was destroyed or
// `cancelAll` was called, even if one of them caused this. The tasks of a scope with a host pause while the host is not
// in the active scene.
class Scope {
public:
    using Handler = std::function<void()>;

    explicit Scope(Node* host = nullptr) : host_(host) {}
    ~Scope() = default;
    Scope(const Scope&) = delete;
    Scope& operator=(const Scope&) = delete;

    void cancelAll() { tokenUntilCancelAll_ = std::make_shared<char>(); }  // The scope can be used again afterwards.

    TaskHandle runEvery(double seconds, Handler handler, TaskOptions taskOptions = {});
    TaskHandle runAfter(double seconds, Handler handler, TaskOptions taskOptions = {});

    // Calls `onFinishedOrStopped` exactly once and never before this function returns: when the action has ended, was
    // stopped or replaced, or when its node was destroyed. An endless action never calls it.
    TaskHandle runAction(Node& node, const Action& action, Handler onFinishedOrStopped = {},
                         TaskOptions taskOptions = {});
    void stopOwnActions(Node& node);  // Actions that other scopes run on the node go on.

    // Calls the handler at each `postNotice` with this name. While the host is not in the active scene, only the latest
    // notice is kept, and the handler is called when the host enters. The handler may take the notice's data.
    template <class F>
    void onNotice(std::string notice, F handler) {
        if constexpr (std::is_invocable_v<F&>)
            addNoticeHandler(std::move(notice), [handler = std::move(handler)](const std::any&) mutable { handler(); });
        else
            addNoticeHandler(std::move(notice), std::move(handler));
    }

    // Wraps a function so that it does nothing once the scope or its host no longer exists.
    template <class F>
    auto onlyWhileAlive(F function) const {
        return [function = std::move(function), isAlive = aliveCheck()]<class... A>(A&&... args) mutable {
            if (isAlive()) function(std::forward<A>(args)...);
        };
    }

    // Answers whether the scope and its host still exist.
    struct AliveCheck {
        std::weak_ptr<void> scopeToken, hostToken;
        bool hasHost;
        bool operator()() const { return !scopeToken.expired() && (!hasHost || !hostToken.expired()); }
    };
    AliveCheck aliveCheck() const {
        return {tokenUntilCancelAll_, host_ ? host_->lifetime().weakToken() : std::weak_ptr<void>{}, host_ != nullptr};
    }

private:
    void addNoticeHandler(std::string notice, std::function<void(const std::any&)> handler);

    std::shared_ptr<void> tokenUntilCancelAll_ = std::make_shared<char>();
    Node* host_;
};

// Calls all handlers that were registered for the notice. Those that are added meanwhile get the next one.
void postNotice(const std::string& notice, const std::any& data = {});

// A node with a scope of its own, which ends with the node.
class Widget : public Node, public Scope {
public:
    explicit Widget(Size size = {}) : Node(size), Scope(static_cast<Node*>(this)) {}
};

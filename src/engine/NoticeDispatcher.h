#pragma once
#include <any>
#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/Context.h"
#include "engine/Scope.h"

// Delivers notices to the handlers that were registered with `Scope::onNotice`.
class NoticeDispatcher {
public:
    void addListener(std::string notice, Scope::AliveCheck isOwnerAlive, Node* hostToWaitFor,
                     std::function<void(const std::any&)> handler);
    void post(const std::string& notice, const std::any& data);
    void deliverDeferred();  // Delivers the notices that arrived while a handler's host was not in the active scene.

private:
    struct Listener {
        Scope::AliveCheck isOwnerAlive;
        Node* hostToWaitFor;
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

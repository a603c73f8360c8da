#pragma once
#include <memory>

#include "engine/Maybe.h"

// Tells whoever watches that its owner is gone. It may end before its owner's memory goes.
class Life {
public:
    Life() = default;
    Life(const Life&) = delete;
    Life& operator=(const Life&) = delete;

    std::weak_ptr<void> watch() const {
        if (!token_ && !ended_) token_ = std::make_shared<char>();
        return token_;
    }
    void end() {
        ended_ = true;
        token_.reset();
    }
    bool ended() const { return ended_; }

private:
    mutable std::shared_ptr<void> token_;
    bool ended_ = false;
};

// A pointer to a node (or anything else with a life) that is empty once the node is gone.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T& thing) : thing_(&thing), life_(thing.life().watch()) {}
    Ref(T* thing) : thing_(thing) {
        if (thing) life_ = thing->life().watch();
    }
    template <class U>
    Ref(const Ref<U>& other) : Ref(static_cast<T*>(other.get())) {}

    T* get() const { return life_.expired() ? nullptr : thing_; }
    T* operator->() const { return &**this; }
    T& operator*() const { return *Maybe<T>(get()); }
    explicit operator bool() const { return get() != nullptr; }
    friend bool operator==(const Ref& a, const Ref& b) { return a.get() == b.get(); }

private:
    T* thing_ = nullptr;
    std::weak_ptr<void> life_;
};

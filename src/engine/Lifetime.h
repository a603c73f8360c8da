#pragma once
#include <memory>

#include "engine/CheckedPointer.h"

// Lets others find out whether an object still exists. Its owner may end it before the object's memory is freed.
class Lifetime {
public:
    Lifetime() = default;
    Lifetime(const Lifetime&) = delete;
    Lifetime& operator=(const Lifetime&) = delete;

    // Expires when the lifetime ends.
    std::weak_ptr<void> weakToken() const {
        if (!token_ && !hasEnded_) token_ = std::make_shared<char>();
        return token_;
    }
    void end() {
        hasEnded_ = true;
        token_.reset();
    }
    bool hasEnded() const { return hasEnded_; }

private:
    mutable std::shared_ptr<void> token_;
    bool hasEnded_ = false;
};

// A pointer to a node, or to any other object with a `lifetime()`, that becomes null when the object's lifetime ends.
// Using it while it is null throws.
template <class T>
class WeakRef {
public:
    WeakRef() = default;
    WeakRef(std::nullptr_t) {}
    WeakRef(T& object) : object_(&object), lifetimeToken_(object.lifetime().weakToken()) {}
    WeakRef(T* object) : object_(object) {
        if (object) lifetimeToken_ = object->lifetime().weakToken();
    }
    template <class U>
    WeakRef(const WeakRef<U>& other) : WeakRef(static_cast<T*>(other.get())) {}

    T* get() const { return lifetimeToken_.expired() ? nullptr : object_; }
    T* operator->() const { return &**this; }
    T& operator*() const { return *CheckedPointer<T>(get()); }
    explicit operator bool() const { return get() != nullptr; }
    friend bool operator==(const WeakRef& a, const WeakRef& b) { return a.get() == b.get(); }

private:
    T* object_ = nullptr;
    std::weak_ptr<void> lifetimeToken_;
};

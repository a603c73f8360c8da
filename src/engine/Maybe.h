#pragma once
#include <concepts>
#include <typeinfo>

[[noreturn]] void failMissing(const std::type_info& what);

// A pointer to what was looked for. It may be empty, and whoever asks for more all the same ends his handler, and not
// the program.
template <class T>
class Maybe {
public:
    Maybe() = default;
    Maybe(T* thing) : thing_(thing) {}
    template <std::convertible_to<T*> U>
    Maybe(const U& thing) : thing_(thing) {}  // of another one, too

    T& operator*() const {
        if (!thing_) failMissing(typeid(T));
        return *thing_;
    }
    T* operator->() const { return &**this; }
    operator T*() const { return thing_; }

private:
    T* thing_ = nullptr;
};

#pragma once
#include <typeinfo>

[[noreturn]] void failMissing(const std::type_info& what);

// A pointer to what was looked for. It may be empty, and whoever asks for more all the same ends his handler, and not
// the program.
template <class T>
class Maybe {
public:
    Maybe() = default;
    Maybe(T* thing) : thing_(thing) {}

    T& operator*() const {
        if (!thing_) failMissing(typeid(T));
        return *thing_;
    }
    T* operator->() const { return &**this; }
    operator T*() const { return thing_; }

private:
    T* thing_ = nullptr;
};

#pragma once
#include <concepts>
#include <typeinfo>

[[noreturn]] void throwMissing(const std::type_info& type);

// A pointer to what was looked for. It may be empty, and whoever asks for more all the same ends his handler, and not
// the program.
template <class T>
class CheckedPointer {
public:
    CheckedPointer() = default;
    CheckedPointer(T* object) : object_(object) {}
    template <std::convertible_to<T*> U>
    CheckedPointer(const U& object) : object_(object) {}  // of another one, too

    T& operator*() const {
        if (!object_) throwMissing(typeid(T));
        return *object_;
    }
    T* operator->() const { return &**this; }
    operator T*() const { return object_; }

private:
    T* object_ = nullptr;
};

#pragma once
#include <concepts>
#include <typeinfo>

[[noreturn]] void throwMissingObject(const std::type_info& type);

// A pointer that may be null, as the result of a search. Dereferencing null throws, which ends the current handler and
// not the program.
template <class T>
class CheckedPointer {
public:
    CheckedPointer() = default;
    CheckedPointer(T* object) : object_(object) {}
    template <std::convertible_to<T*> U>
    CheckedPointer(const U& object) : object_(object) {}

    T& operator*() const {
        if (!object_) throwMissingObject(typeid(T));
        return *object_;
    }
    T* operator->() const { return &**this; }
    operator T*() const { return object_; }

private:
    T* object_ = nullptr;
};

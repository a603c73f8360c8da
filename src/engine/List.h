#pragma once
#include <concepts>
#include <optional>
#include <stdexcept>
#include <vector>

#include "engine/Log.h"

// The list of everything above the engine. Answers decide how long one is, so whoever asks for more than there is gets
// a blank, as from a `Value`, and the log gets a line. Of pointers and the like there are no blanks: that is a mistake
// which ends the handler, and not the program.
template <class T>
class List : public std::vector<T> {
    using Base = std::vector<T>;

public:
    using Base::Base;
    List() = default;
    List(Base all) : Base(std::move(all)) {}

    T& operator[](std::size_t i) { return i < this->size() ? Base::operator[](i) : blank(); }
    const T& operator[](std::size_t i) const { return i < this->size() ? Base::operator[](i) : blank(); }
    T& front() { return (*this)[0]; }
    const T& front() const { return (*this)[0]; }
    T& back() { return (*this)[this->size() - 1]; }
    const T& back() const { return (*this)[this->size() - 1]; }

private:
    static T& blank() {
        logMissing("a list has no such entry");
        if constexpr (std::default_initializable<T> && !requires(T one) { *one; }) {
            static thread_local std::optional<T> none;
            return none.emplace();
        } else {
            throw std::out_of_range("a list has no such entry");
        }
    }
};

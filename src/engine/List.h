#pragma once
#include <compare>
#include <concepts>
#include <iterator>
#include <optional>
#include <typeinfo>
#include <vector>

#include "engine/Maybe.h"

void tellMissing(const std::type_info& entry);

// The list of everything above the engine. Answers decide how long one is, so whoever asks for more than there is gets
// a blank, as from a `Value`, and the log gets a line; so does whoever takes `*std::ranges::find(…)` for granted. Of
// pointers and the like there are no blanks: that is a mistake which ends the handler.
template <class T>
class List : public std::vector<T> {
    using Base = std::vector<T>;

    template <class E>
    class Place {
    public:
        using Of = std::conditional_t<std::is_const_v<E>, const List, List>;
        using iterator_category = std::random_access_iterator_tag;
        using value_type = T;
        using difference_type = std::ptrdiff_t;
        using pointer = E*;
        using reference = E&;

        Place() = default;
        Place(Of* list, std::ptrdiff_t at) : list_(list), at_(at) {}
        operator Place<const T>() const requires(!std::is_const_v<E>) { return {list_, at_}; }
        // For what a vector inserts.
        operator typename Base::const_iterator() const {
            const List& list = *list_;
            return list.Base::begin() + std::clamp<std::ptrdiff_t>(at_, 0, std::ptrdiff_t(list.size()));
        }

        E& operator*() const { return (*list_)[std::size_t(at_)]; }
        E* operator->() const { return &**this; }
        E& operator[](std::ptrdiff_t steps) const { return (*list_)[std::size_t(at_ + steps)]; }
        Place& operator+=(std::ptrdiff_t steps) { return at_ += steps, *this; }
        Place& operator-=(std::ptrdiff_t steps) { return at_ -= steps, *this; }
        Place& operator++() { return *this += 1; }
        Place& operator--() { return *this -= 1; }
        Place operator++(int) { return {list_, at_++}; }
        Place operator--(int) { return {list_, at_--}; }
        friend Place operator+(Place from, std::ptrdiff_t steps) { return from += steps; }
        friend Place operator+(std::ptrdiff_t steps, Place from) { return from += steps; }
        friend Place operator-(Place from, std::ptrdiff_t steps) { return from -= steps; }
        friend std::ptrdiff_t operator-(const Place& a, const Place& b) { return a.at_ - b.at_; }
        friend bool operator==(const Place& a, const Place& b) { return a.at_ == b.at_; }
        friend std::strong_ordering operator<=>(const Place& a, const Place& b) { return a.at_ <=> b.at_; }

    private:
        Of* list_ = nullptr;
        std::ptrdiff_t at_ = 0;
    };

public:
    using iterator = Place<T>;
    using const_iterator = Place<const T>;

    using Base::Base;
    List() = default;
    List(Base all) : Base(std::move(all)) {}

    T& operator[](std::size_t i) { return i < this->size() ? Base::operator[](i) : blank(); }
    const T& operator[](std::size_t i) const { return i < this->size() ? Base::operator[](i) : blank(); }
    T& front() { return (*this)[0]; }
    const T& front() const { return (*this)[0]; }
    T& back() { return (*this)[this->size() - 1]; }
    const T& back() const { return (*this)[this->size() - 1]; }

    iterator begin() { return {this, 0}; }
    iterator end() { return {this, std::ptrdiff_t(this->size())}; }
    const_iterator begin() const { return {this, 0}; }
    const_iterator end() const { return {this, std::ptrdiff_t(this->size())}; }
    auto rbegin() { return std::reverse_iterator(end()); }
    auto rend() { return std::reverse_iterator(begin()); }
    auto rbegin() const { return std::reverse_iterator(end()); }
    auto rend() const { return std::reverse_iterator(begin()); }

    // The first one whose part is so: find(id, &Gift::id).
    template <class K, class P>
    Maybe<T> find(const K& key, P part) {
        const auto found = std::ranges::find(*this, key, part);
        return found == end() ? nullptr : &*found;
    }
    template <class K, class P>
    Maybe<const T> find(const K& key, P part) const {
        const auto found = std::ranges::find(*this, key, part);
        return found == end() ? nullptr : &*found;
    }

    void erase(const_iterator from, const_iterator to) {
        if (from < to) Base::erase(from, to);
    }
    void erase(const_iterator which) { erase(which, which + 1); }
    void pop_back() { erase(end() - 1); }

private:
    static T& blank() {
        if constexpr (std::default_initializable<T> && !requires(T one) { *one; }) {
            tellMissing(typeid(T));
            static thread_local std::optional<T> none;
            return none.emplace();
        } else {
            failMissing(typeid(T));
        }
    }
};

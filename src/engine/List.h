/*
 * Wraps `std::vector` so that indexing, `front`, `back` and the iterators all pass through one
 * checked `operator[]`. Iterators hold the list and an index instead of an address, so each
 * dereference is tested against the size the list has at that moment. A missing entry leads to
 * `logAndGetBlankEntry`, which decides by the entry type whether to hand out a blank or to throw.
 */
#pragma once
#include <compare>
#include <concepts>
#include <iterator>
#include <optional>
#include <typeinfo>
#include <vector>

#include "engine/CheckedPointer.h"

void logMissingEntry(const std::type_info& entryType);

// A vector that is safe to read beyond its end. Its length often depends on a server's reply, so reading a missing
// entry, or dereferencing `end()`, logs a line and returns a blank entry. Lists of pointers and of types without a
// default constructor have no blanks: they throw, which ends the current handler.
template <class T>
class List : public std::vector<T> {
    using Base = std::vector<T>;

    template <class E>
    class BoundsCheckedIterator {
    public:
        using ListType = std::conditional_t<std::is_const_v<E>, const List, List>;
        using iterator_category = std::random_access_iterator_tag;
        using value_type = T;
        using difference_type = std::ptrdiff_t;
        using pointer = E*;
        using reference = E&;

        BoundsCheckedIterator() = default;
        BoundsCheckedIterator(ListType* list, std::ptrdiff_t index) : list_(list), index_(index) {}
        operator BoundsCheckedIterator<const T>() const requires(!std::is_const_v<E>) { return {list_, index_}; }
        // Lets the inherited `insert` take iterators of this class.
        operator typename Base::const_iterator() const {
            const List& list = *list_;
            // The vector accepts only positions within its bounds, so the index is clamped: in a
            // list of 3, index 5 becomes the end.
            return list.Base::begin() + std::clamp<std::ptrdiff_t>(index_, 0, std::ptrdiff_t(list.size()));
        }

        // A negative index turns into a huge `size_t` here and so counts as beyond the end too.
        E& operator*() const { return (*list_)[std::size_t(index_)]; }
        E* operator->() const { return &**this; }
        E& operator[](std::ptrdiff_t steps) const { return (*list_)[std::size_t(index_ + steps)]; }
        BoundsCheckedIterator& operator+=(std::ptrdiff_t steps) { return index_ += steps, *this; }
        BoundsCheckedIterator& operator-=(std::ptrdiff_t steps) { return index_ -= steps, *this; }
        BoundsCheckedIterator& operator++() { return *this += 1; }
        BoundsCheckedIterator& operator--() { return *this -= 1; }
        BoundsCheckedIterator operator++(int) { return {list_, index_++}; }
        BoundsCheckedIterator operator--(int) { return {list_, index_--}; }
        friend BoundsCheckedIterator operator+(BoundsCheckedIterator from, std::ptrdiff_t steps) {
            return from += steps;
        }
        friend BoundsCheckedIterator operator+(std::ptrdiff_t steps, BoundsCheckedIterator from) {
            return from += steps;
        }
        friend BoundsCheckedIterator operator-(BoundsCheckedIterator from, std::ptrdiff_t steps) {
            return from -= steps;
        }
        friend std::ptrdiff_t operator-(const BoundsCheckedIterator& a, const BoundsCheckedIterator& b) {
            return a.index_ - b.index_;
        }
        // Compares only the indices, so both iterators must belong to the same list for the result
        // to mean anything.
        friend bool operator==(const BoundsCheckedIterator& a, const BoundsCheckedIterator& b) {
            return a.index_ == b.index_;
        }
        friend std::strong_ordering operator<=>(const BoundsCheckedIterator& a, const BoundsCheckedIterator& b) {
            return a.index_ <=> b.index_;
        }

    private:
        // Not owned, so the list must outlive the iterator. The list may grow meanwhile, since no
        // entry's address is stored. Null after default construction, when the iterator must not
        // be dereferenced.
        ListType* list_ = nullptr;
        std::ptrdiff_t index_ = 0;
    };

public:
    using iterator = BoundsCheckedIterator<T>;
    using const_iterator = BoundsCheckedIterator<const T>;

    using Base::Base;
    List() = default;
    List(Base elements) : Base(std::move(elements)) {}

    T& operator[](std::size_t index) { return index < this->size() ? Base::operator[](index) : logAndGetBlankEntry(); }
    const T& operator[](std::size_t index) const {
        return index < this->size() ? Base::operator[](index) : logAndGetBlankEntry();
    }
    T& front() { return (*this)[0]; }
    const T& front() const { return (*this)[0]; }
    // In an empty list `size() - 1` wraps round to the largest `size_t`, which is treated as a
    // missing entry.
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

    // Finds the first entry with this value in a member: gifts.find(id, &Gift::id). The result may be null.
    template <class K, class P>
    CheckedPointer<T> find(const K& key, P projection) {
        const auto found = std::ranges::find(*this, key, projection);
        // The test must come first, since dereferencing `end()` would log and give the address of
        // a blank, or throw.
        return found == end() ? nullptr : &*found;
    }
    template <class K, class P>
    CheckedPointer<const T> find(const K& key, P projection) const {
        const auto found = std::ranges::find(*this, key, projection);
        return found == end() ? nullptr : &*found;
    }

    void erase(const_iterator first, const_iterator last) {
        // A reversed or empty range is ignored. The conversion to vector iterators clamps both
        // ends: erasing 2 to 9 from 4 entries removes the last two.
        if (first < last) Base::erase(first, last);
    }
    // Erasing `end()` does nothing, since both ends are clamped to the size.
    void erase(const_iterator position) { erase(position, position + 1); }
    // In an empty list this asks for the range -1 to 0, which is clamped to 0 to 0, so nothing is
    // erased.
    void pop_back() { erase(end() - 1); }

private:
    static T& logAndGetBlankEntry() {
        // The second condition rules out whatever can be dereferenced, such as pointers, whose
        // blank would be null.
        if constexpr (std::default_initializable<T> && !requires(T one) { *one; }) {
            logMissingEntry(typeid(T));
            static thread_local std::optional<T> none;
            // There is one blank for each entry type and thread. Renewing it drops anything
            // written to it after an earlier miss, so a reference to it should not be kept.
            return none.emplace();
        } else {
            throwMissingObject(typeid(T));
        }
    }
};

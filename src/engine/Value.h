#pragma once
#include <concepts>
#include <cstddef>
#include <iosfwd>
#include <iterator>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

// What a server, a table or a file of our own says: JSON that can be read without asking first. A missing key, a wrong
// kind or an index past the end gives nothing, 0 or ""; a number written as text reads as a number, a single value as a
// list of one. A list and a map counted from 1 read as each other. A copy is two words and keeps alive all it is from.
class Value {
public:
    struct Entry;  // a key and its value

    static Value parse(std::string_view json);
    // One value a line, as in the tables. A broken line is left out; whoever asks for a column that no line has reads
    // nothing. The log tells of both, under this name; those who read beside the game hear of it themselves.
    using Hears = void (*)(const std::string& mistake);
    static Value parseLines(std::string_view text, std::string_view name, Hears who = nullptr);
    bool ok() const;            // false only for a text that was no JSON
    std::string error() const;  // why it was none

    Value operator[](std::string_view key) const;
    Value operator[](std::ptrdiff_t index) const;
    bool has(std::string_view key) const { return !(*this)[key].isNull(); }
    std::vector<Entry> entries() const;  // of an object, as it was written, or a list: "1" is its first

    // As a list. An object is a single value, but not if it is empty or its keys are 1, 2, 3 …: some servers write so.
    std::size_t size() const;
    bool holds(long long number) const;
    class Iterator;
    Iterator begin() const;
    Iterator end() const;

    bool isNull() const;
    bool isList() const;
    bool isObject() const;
    int toInt(int otherwise = 0) const;  // beyond its range: the nearest that fits
    long long toLong(long long otherwise = 0) const;
    double toDouble(double otherwise = 0) const;
    bool toBool(bool otherwise = false) const;
    std::string toString(std::string_view otherwise = {}) const;
    std::string toJson() const;

    Value() = default;
    Value(const char* text);
    Value(std::string_view text);
    Value(const std::string& text) : Value(std::string_view(text)) {}
    template <std::same_as<bool> T>
    Value(T yes) : Value(yes, Yes()) {}
    template <class T>
    requires(std::integral<T> && !std::same_as<T, bool>) || std::is_enum_v<T> Value(T number)
        : Value(static_cast<long long>(number), Whole()) {}
    template <std::floating_point T>
    Value(T number) : Value(static_cast<double>(number), Real()) {}
    template <class T>
    Value(const std::vector<T>& list) : Value(array(std::vector<Value>(list.begin(), list.end()))) {}

    static Value array(const std::vector<Value>& items);     // array({1, "two"})
    static Value object(const std::vector<Entry>& entries);  // object({{"id", 5}, {"name", "x"}})
    Value with(const std::vector<Entry>& more) const;        // this object with these entries added or replaced

private:
    struct Node;
    struct Document;
    struct Columns;
    struct Yes {};
    struct Whole {};
    struct Real {};
    Value(bool yes, Yes);
    Value(long long number, Whole);
    Value(double number, Real);
    explicit Value(std::shared_ptr<const Node> node) : node_(std::move(node)) {}
    Value at(const Node* part) const { return Value(std::shared_ptr<const Node>(node_, part)); }

    std::shared_ptr<const Node> node_;  // shares the whole document
};

struct Value::Entry {
    Value key, value;
};

class Value::Iterator {
public:
    using iterator_category = std::input_iterator_tag;
    using value_type = Value;
    using difference_type = std::ptrdiff_t;
    using reference = Value;
    using pointer = void;

    Iterator() = default;
    Iterator(const Value& list, std::size_t index) : list_(&list), index_(index) {}
    Value operator*() const { return (*list_)[std::ptrdiff_t(index_)]; }
    Iterator& operator++() { return ++index_, *this; }
    Iterator operator++(int) { return {*list_, index_++}; }
    friend bool operator==(const Iterator& a, const Iterator& b) { return a.index_ == b.index_; }

private:
    const Value* list_ = nullptr;
    std::size_t index_ = 0;
};

inline Value::Iterator Value::begin() const {
    return {*this, 0};
}
inline Value::Iterator Value::end() const {
    return {*this, size()};
}

std::ostream& operator<<(std::ostream& out, const Value& value);  // its JSON, for messages of tests

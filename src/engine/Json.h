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
class Json {
public:
    struct Entry;  // a key and its value

    static Json parse(std::string_view json);
    // One value a line, as in the tables. A broken line is left out; whoever asks for a column that no line has reads
    // nothing. The log tells of both, under this name; those who read beside the game hear of it themselves.
    using ErrorHandler = void (*)(const std::string& mistake);
    static Json parseLines(std::string_view text, std::string_view sourceName, ErrorHandler onError = nullptr);
    bool isValid() const;            // false only for a text that was no JSON
    std::string parseError() const;  // why it was none

    Json operator[](std::string_view key) const;
    Json operator[](std::ptrdiff_t index) const;
    bool has(std::string_view key) const { return !(*this)[key].isNull(); }
    std::vector<Entry> entries() const;  // of an object, as it was written, or a list: "1" is its first

    // As a list. An object is a single value, but not if it is empty or its keys are 1, 2, 3 …: some servers write so.
    std::size_t size() const;
    bool containsNumber(long long number) const;
    class Iterator;
    Iterator begin() const;
    Iterator end() const;

    bool isNull() const;
    bool isList() const;
    bool isObject() const;
    int toInt(int defaultValue = 0) const;  // beyond its range: the nearest that fits
    long long toLong(long long defaultValue = 0) const;
    double toDouble(double defaultValue = 0) const;
    bool toBool(bool defaultValue = false) const;
    std::string toString(std::string_view defaultValue = {}) const;
    std::string toJson() const;

    Json() = default;
    Json(const char* text);
    Json(std::string_view text);
    Json(const std::string& text) : Json(std::string_view(text)) {}
    template <std::same_as<bool> T>
    Json(T boolean) : Json(boolean, BooleanTag()) {}
    template <class T>
    requires(std::integral<T> && !std::same_as<T, bool>) || std::is_enum_v<T> Json(T number)
        : Json(static_cast<long long>(number), IntegerTag()) {}
    template <std::floating_point T>
    Json(T number) : Json(static_cast<double>(number), RealTag()) {}
    template <class T>
    Json(const std::vector<T>& list) : Json(array(std::vector<Json>(list.begin(), list.end()))) {}

    static Json array(const std::vector<Json>& items);      // array({1, "two"})
    static Json object(const std::vector<Entry>& entries);  // object({{"id", 5}, {"name", "x"}})
    Json with(const std::vector<Entry>& newEntries) const;  // this object with these entries added or replaced

private:
    struct Node;
    struct Document;
    struct ColumnChecker;
    struct BooleanTag {};
    struct IntegerTag {};
    struct RealTag {};
    Json(bool boolean, BooleanTag);
    Json(long long number, IntegerTag);
    Json(double number, RealTag);
    explicit Json(std::shared_ptr<const Node> node) : node_(std::move(node)) {}
    Json fromNode(const Node* node) const { return Json(std::shared_ptr<const Node>(node_, node)); }

    std::shared_ptr<const Node> node_;  // shares the whole document
};

struct Json::Entry {
    Json key, value;
};

class Json::Iterator {
public:
    using iterator_category = std::input_iterator_tag;
    using value_type = Json;
    using difference_type = std::ptrdiff_t;
    using reference = Json;
    using pointer = void;

    Iterator() = default;
    Iterator(const Json& list, std::size_t index) : list_(&list), index_(index) {}
    Json operator*() const { return (*list_)[std::ptrdiff_t(index_)]; }
    Iterator& operator++() { return ++index_, *this; }
    Iterator operator++(int) { return {*list_, index_++}; }
    friend bool operator==(const Iterator& a, const Iterator& b) { return a.index_ == b.index_; }

private:
    const Json* list_ = nullptr;
    std::size_t index_ = 0;
};

inline Json::Iterator Json::begin() const {
    return {*this, 0};
}
inline Json::Iterator Json::end() const {
    return {*this, size()};
}

std::ostream& operator<<(std::ostream& out, const Json& value);  // its JSON, for messages of tests

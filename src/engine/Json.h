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

// A JSON value that is safe to read without checks. A missing key, a wrong type or an index beyond the end reads as
// null, 0 or "". Since servers are inconsistent, some types are interchangeable: a text with a number reads as that
// number and a number as a text, a single value as a list with one item, and an object with the keys "1", "2", "3" … as
// a list. Copies are cheap; they share the memory of the whole document.
class Json {
public:
    struct Entry;

    static Json parse(std::string_view json);
    // Parses a table with one object per line and skips invalid lines. These, and later reads of a column that no line
    // has, are logged with the source's name. Threads other than the main one must pass a handler, because the log is
    // not thread-safe.
    using ErrorHandler = void (*)(const std::string& message);
    static Json parseLines(std::string_view text, std::string_view sourceName, ErrorHandler onError = nullptr);
    bool isWellFormed() const;       // False only if the parsed text was not JSON.
    std::string parseError() const;  // "" if the text was valid.

    Json operator[](std::string_view key) const;
    Json operator[](std::ptrdiff_t index) const;
    bool has(std::string_view key) const { return !(*this)[key].isNull(); }
    std::vector<Entry> entries() const;  // The keys of a list are "1", "2", "3" …

    // These functions treat the value as a list: null and {} are empty, and other objects without numbered keys are
    // lists with one item.
    std::size_t listSize() const;
    bool containsNumber(long long number) const;
    class Iterator;
    Iterator begin() const;
    Iterator end() const;

    bool isNull() const;
    bool isList() const;
    bool isObject() const;
    int toInt(int defaultValue = 0) const;  // Clamps numbers that are too large.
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
    Json with(const std::vector<Entry>& newEntries) const;  // A copy with these entries added or replaced.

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

    std::shared_ptr<const Node> node_;  // Shares the ownership of the whole document.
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
    return {*this, listSize()};
}

std::ostream& operator<<(std::ostream& out, const Json& value);  // For the messages of failed tests.

// The error text for an object that has the same key twice.
std::string duplicateKeyError(std::string_view key);

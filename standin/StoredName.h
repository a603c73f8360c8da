#pragma once
#include <initializer_list>
#include <string_view>

// The name of a value that an account stores. Numbers may follow it, as in "bag8", and further parts after a point.
class StoredName {
public:
    constexpr StoredName(const char* name) : text_(name) {}
    std::string_view text() const { return checkedName(text_); }
    bool operator==(const StoredName&) const = default;

    // Throws std::invalid_argument for a name that no feature has registered, so that a misspelt one creates no new
    // value.
    static std::string_view checkedName(std::string_view text);

private:
    std::string_view text_;
};

// Registers the names under which a feature stores values. Each feature does so in its own file:
//     const StoredNamesRegistration towerStoredNames = {"towerFloor", "towerBest"};
class StoredNamesRegistration {
public:
    StoredNamesRegistration(std::initializer_list<std::string_view> newNames);
};

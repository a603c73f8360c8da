#pragma once
#include <initializer_list>
#include <string_view>

// The name of something that an account keeps. Numbers may follow it, "bag8", and parts after a point.
class StoredName {
public:
    constexpr StoredName(const char* name) : text_(name) {}
    std::string_view text() const { return checkedName(text_); }
    bool operator==(const StoredName&) const = default;

    // Throws std::invalid_argument for what no feature keeps, so that a slip makes no new entry.
    static std::string_view checkedName(std::string_view text);

private:
    std::string_view text_;
};

// What a feature keeps. Its own file says so, and no other one does:
//     const StoredNamesRegistration towerKeeps = {"towerFloor", "towerBest"};
class StoredNamesRegistration {
public:
    StoredNamesRegistration(std::initializer_list<std::string_view> names);
};

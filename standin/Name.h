#pragma once
#include <initializer_list>
#include <string_view>

// The name of something that an account keeps. Numbers may follow it, "bag8", and parts after a point.
class Name {
public:
    constexpr Name(const char* name) : text_(name) {}
    std::string_view text() const { return known(text_); }
    bool operator==(const Name&) const = default;

    // Throws std::invalid_argument for what no feature keeps, so that a slip makes no new entry.
    static std::string_view known(std::string_view text);

private:
    std::string_view text_;
};

// What a feature keeps. Its own file says so, and no other one does:
//     const Keeps towerKeeps = {"towerFloor", "towerBest"};
class Keeps {
public:
    Keeps(std::initializer_list<std::string_view> names);
};

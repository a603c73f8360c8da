#pragma once
#include <functional>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Geometry.h"

// A colour by its name in assets/layouts/skins.xml, or as "#rrggbb" or "#rrggbbaa".
Ink palette(std::string_view name);

// Turns the "@key" of a layout into the text that players read; until somebody sets it, the key itself shows.
std::function<std::string(std::string_view key)>& layoutTexts();

// A length as layouts write it: points, a share of what is around it, or both, as in "100%-40".
struct Length {
    float points = 0, share = 0;
    float of(float whole) const { return points + share * whole; }
};

// One element of a layout file, with what its skin adds. Those who make nodes ask it for what they know; whatever
// nobody asks for is logged as unknown.
class Element {
public:
    bool has(std::string_view key) const { return find(key); }
    std::string text(std::string_view key, std::string_view otherwise = {}) const;  // as written
    std::string words(std::string_view key) const;                                  // for players: "@key" is looked up
    float number(std::string_view key, float otherwise = 0) const;
    std::vector<std::string_view> list(std::string_view key) const;  // what stands there with spaces between
    std::vector<Length> lengths(std::string_view key) const;
    bool yes(std::string_view key, bool otherwise = false) const;
    Ink ink(std::string_view key, std::string_view otherwise = "text") const;  // of words
    Color color(std::string_view key) const { return ink(key).dark; }          // of anything else
    // Which of these words it is; the first one if it says nothing.
    std::size_t oneOf(std::string_view key, std::initializer_list<std::string_view> words) const;

    const std::string& kind() const { return kind_; }
    const std::vector<Element>& children() const { return children_; }
    void complain(std::string_view what) const;  // a line in the log, with file and line
    void complainOfUnread() const;

private:
    friend class LayoutFiles;
    struct Attribute {
        std::string key, value;
        mutable bool read = false;
    };
    const std::string* find(std::string_view key) const;

    std::string kind_;
    std::vector<Attribute> attributes_;
    std::vector<Element> children_;
    std::shared_ptr<const std::string> file_;
    int line_ = 0;
};

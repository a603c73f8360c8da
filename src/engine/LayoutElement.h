#pragma once
#include <functional>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Geometry.h"

// A colour by its name in assets/layouts/skins.xml, or as "#rrggbb" or "#rrggbbaa".
AdaptiveColor paletteColor(std::string_view colorName);

// Turns the "@key" of a layout into the text that players read; until somebody sets it, the key itself shows.
std::function<std::string(std::string_view key)>& layoutTextLookup();

// A length as layouts write it: points, a share of what is around it, or both, as in "100%-40".
struct LayoutLength {
    float points = 0, parentShare = 0;
    float inPoints(float parentLength) const { return points + parentShare * parentLength; }
};

// One element of a layout file, with what its skin adds. Those who make nodes ask it for what they know; whatever
// nobody asks for is logged as unknown.
class LayoutElement {
public:
    bool hasAttribute(std::string_view key) const { return readAttribute(key); }
    std::string attribute(std::string_view key, std::string_view fallback = {}) const;  // as written
    std::string displayText(std::string_view key) const;  // for players: "@key" is looked up
    float number(std::string_view key, float fallback = 0) const;
    std::vector<std::string_view> tokens(std::string_view key) const;  // what stands there with spaces between
    std::vector<LayoutLength> lengths(std::string_view key) const;
    bool flag(std::string_view key, bool fallback = false) const;
    AdaptiveColor adaptiveColor(std::string_view key, std::string_view fallback = "text") const;  // of words
    Color color(std::string_view key) const { return adaptiveColor(key).onDark; }                 // of anything else
    // Which of these words it is; the first one if it says nothing.
    std::size_t choiceIndex(std::string_view key, std::initializer_list<std::string_view> choices) const;

    const std::string& tagName() const { return tagName_; }
    const std::vector<LayoutElement>& children() const { return children_; }
    void logProblem(std::string_view problem) const;  // a line in the log, with file and line
    void logUnknownAttributes() const;

private:
    friend class LayoutFiles;
    struct Attribute {
        std::string key, value;
        mutable bool wasRead = false;
    };
    const std::string* readAttribute(std::string_view key) const;

    std::string tagName_;
    std::vector<Attribute> attributes_;
    std::vector<LayoutElement> children_;
    std::shared_ptr<const std::string> filePath_;
    int lineNumber_ = 0;
};

#pragma once
#include <functional>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Geometry.h"

// The function that turns the "@key" of a layout into the text to show. The game sets it; without it, keys are shown.
std::function<std::string(std::string_view key)>& layoutTextLookup();

// A length in points, as a share of the parent's length, or as the sum of both: "100%-40".
struct LayoutLength {
    float points = 0, parentShare = 0;
    float inPoints(float parentLength) const { return points + parentShare * parentLength; }
};

// One element of a layout file, with the attributes that its skin adds. Element factories read the attributes that they
// know; all others are logged as unknown.
class LayoutElement {
public:
    bool hasAttribute(std::string_view attributeName) const { return readAttribute(attributeName); }
    std::string attribute(std::string_view attributeName, std::string_view fallback = {}) const;
    // Translates a value such as "@key" with `layoutTextLookup`.
    std::string displayText(std::string_view attributeName) const;
    float number(std::string_view attributeName, float fallback = 0) const;
    // Splits the value at its spaces.
    std::vector<std::string_view> tokens(std::string_view attributeName) const;
    std::vector<LayoutLength> lengths(std::string_view attributeName) const;
    bool isYes(std::string_view attributeName, bool fallback = false) const;  // The value is "yes" or "no".
    AdaptiveColor adaptiveColor(std::string_view attributeName, std::string_view fallback = "text") const;
    Color colorOnDark(std::string_view attributeName) const { return adaptiveColor(attributeName).onDark; }
    // Returns 0 if there is no such attribute, and logs a value that is none of the choices.
    std::size_t choiceIndex(std::string_view attributeName, std::initializer_list<std::string_view> choices) const;

    const std::string& tagName() const { return tagName_; }
    const std::vector<LayoutElement>& children() const { return children_; }
    void logProblem(std::string_view problem) const;
    void logUnknownAttributes() const;

private:
    friend class LayoutFiles;
    struct Attribute {
        std::string key, value;
        mutable bool wasRead = false;
    };
    const std::string* readAttribute(std::string_view attributeName) const;  // Marks the attribute as read.

    std::string tagName_;
    std::vector<Attribute> attributes_;
    std::vector<LayoutElement> children_;
    std::shared_ptr<const std::string> filePath_;
    int lineNumber_ = 0;
};

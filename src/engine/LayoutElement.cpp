/*
 * Gives typed access to the attributes of a layout element: text, lengths, numbers, colours and
 * choices. The getters all go through `readAttribute`, which marks what was asked for, so
 * `logUnknownAttributes` can report the rest afterwards. A malformed number or choice is logged
 * with its file and line, and then counts as zero or as the first choice, so loading can go on.
 */
#include "engine/LayoutElement.h"

#include <algorithm>
#include <optional>

#include "engine/Log.h"
#include "engine/Palette.h"
#include "engine/ParseFloat.h"

namespace {

// Adds up signed terms until the text ends. For "100%-40", the first round adds 1 to the parent's
// share, and the second adds -40 points, as the minus is parsed with the number. One unreadable
// term voids the whole length.
std::optional<LayoutLength> parseLength(std::string_view text) {
    LayoutLength length;
    for (const char *at = text.data(), *end = at + text.size(); at < end;) {
        if (*at == '+') ++at;
        float number = 0;
        const auto [next, error] = parseFloat({at, std::size_t(end - at)}, number);
        if (error != std::errc()) return {};
        const bool isPercent = next < end && *next == '%';
        if (isPercent)
            length.parentShare += number / 100;
        else
            length.points += number;
        at = next + isPercent;
    }
    return length;
}

}  // namespace

std::function<std::string(std::string_view)>& layoutTextLookup() {
    static std::function<std::string(std::string_view)> texts;
    return texts;
}

// If two attributes have the same name, the first one wins. The mark is `mutable` because elements
// are read through const references.
const std::string* LayoutElement::readAttribute(std::string_view attributeName) const {
    for (const Attribute& attribute : attributes_) {
        if (attribute.key != attributeName) continue;
        attribute.wasRead = true;
        return &attribute.value;
    }
    return nullptr;
}

std::string LayoutElement::attribute(std::string_view attributeName, std::string_view fallback) const {
    const std::string* value = readAttribute(attributeName);
    return value ? *value : std::string(fallback);
}

std::string LayoutElement::displayText(std::string_view attributeName) const {
    const std::string value = attribute(attributeName);
    return value.starts_with('@') && layoutTextLookup() ? layoutTextLookup()(value) : value;
}

// The views point into the stored attribute value, so they must not outlive the element or a
// change of its attributes.
std::vector<std::string_view> LayoutElement::tokens(std::string_view attributeName) const {
    std::vector<std::string_view> tokens;
    const std::string* value = readAttribute(attributeName);
    for (std::string_view remainingText = value ? *value : std::string_view(); !remainingText.empty();) {
        const std::string_view token = remainingText.substr(0, remainingText.find(' '));
        if (!token.empty()) tokens.push_back(token);
        // The last token has no space after it, hence the minimum. Double spaces yield an empty
        // token, which is skipped above.
        remainingText.remove_prefix(std::min(token.size() + 1, remainingText.size()));
    }
    return tokens;
}

std::vector<LayoutLength> LayoutElement::lengths(std::string_view attributeName) const {
    std::vector<LayoutLength> all;
    for (const std::string_view token : tokens(attributeName)) {
        const auto length = parseLength(token);
        if (!length) logProblem(fmt::format("has an invalid number: {}=\"{}\"", attributeName, token));
        // An invalid token still takes its place as a zero length, so the values after it keep
        // their positions.
        all.push_back(length.value_or(LayoutLength()));
    }
    return all;
}

float LayoutElement::number(std::string_view attributeName, float fallback) const {
    const std::vector<LayoutLength> all = lengths(attributeName);
    // Percentages are taken as shares of 1, so "50%" gives 0.5. Values after the first are
    // ignored.
    return all.empty() ? fallback : all.front().inPoints(1);
}

bool LayoutElement::isYes(std::string_view attributeName, bool fallback) const {
    // The fallback applies only if the attribute is missing. An invalid value is logged and means
    // no, even if the fallback is true.
    return hasAttribute(attributeName) ? choiceIndex(attributeName, {"no", "yes"}) == 1 : fallback;
}

AdaptiveColor LayoutElement::adaptiveColor(std::string_view attributeName, std::string_view fallback) const {
    return paletteColor(attribute(attributeName, fallback));
}

std::size_t LayoutElement::choiceIndex(std::string_view attributeName,
                                       std::initializer_list<std::string_view> choices) const {
    const std::string* value = readAttribute(attributeName);
    if (!value) return 0;
    const auto found = std::find(choices.begin(), choices.end(), *value);
    if (found != choices.end()) return std::size_t(found - choices.begin());
    logProblem(fmt::format("has {}=\"{}\"; valid values are {}", attributeName, *value, fmt::join(choices, ", ")));
    return 0;
}

void LayoutElement::logProblem(std::string_view problem) const {
    logDefect("{}:{}: <{}> {}", filePath_ ? *filePath_ : "", lineNumber_, tagName_, problem);
}

// Call this only after everything that reads attributes has run, since whatever is unread by then
// is reported.
void LayoutElement::logUnknownAttributes() const {
    for (const Attribute& attribute : attributes_)
        if (!attribute.wasRead) logProblem(fmt::format("has the unknown attribute \"{}\"", attribute.key));
}

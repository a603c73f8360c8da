#include "engine/Element.h"

#include <algorithm>
#include <charconv>
#include <optional>

#include "engine/LayoutFiles.h"
#include "engine/Log.h"

namespace {

std::optional<Length> toLength(std::string_view text) {
    Length length;
    for (const char *at = text.data(), *end = at + text.size(); at < end;) {
        if (*at == '+') ++at;
        float number = 0;
        const auto [next, error] = std::from_chars(at, end, number);
        if (error != std::errc()) return {};
        const bool percent = next < end && *next == '%';
        (percent ? length.share : length.points) += percent ? number / 100 : number;
        at = next + percent;
    }
    return length;
}

std::optional<Color> toColor(std::string_view text) {
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9)) return {};
    std::uint32_t hex = 0;
    const auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), hex, 16);
    if (error != std::errc() || end != text.data() + text.size()) return {};
    return text.size() == 7 ? rgb(hex) : rgb(hex >> 8).withAlpha(std::uint8_t(hex));
}

}  // namespace

Ink palette(std::string_view name) {
    if (const auto color = toColor(name)) return *color;
    if (const auto* shades = layoutFiles().color(name)) return *shades;
    logMissing("the palette has no colour {}", name);
    return {rgb(0xffffff), rgb(0x000000)};
}

std::function<std::string(std::string_view)>& layoutTexts() {
    static std::function<std::string(std::string_view)> texts;
    return texts;
}

const std::string* Element::find(std::string_view key) const {
    for (const Attribute& attribute : attributes_) {
        if (attribute.key != key) continue;
        attribute.read = true;
        return &attribute.value;
    }
    return nullptr;
}

std::string Element::text(std::string_view key, std::string_view otherwise) const {
    const std::string* value = find(key);
    return value ? *value : std::string(otherwise);
}

std::string Element::words(std::string_view key) const {
    const std::string value = text(key);
    return value.starts_with('@') && layoutTexts() ? layoutTexts()(value) : value;
}

std::vector<std::string_view> Element::list(std::string_view key) const {
    std::vector<std::string_view> words;
    const std::string* value = find(key);
    for (std::string_view rest = value ? *value : std::string_view(); !rest.empty();) {
        const std::string_view word = rest.substr(0, rest.find(' '));
        if (!word.empty()) words.push_back(word);
        rest.remove_prefix(std::min(word.size() + 1, rest.size()));
    }
    return words;
}

std::vector<Length> Element::lengths(std::string_view key) const {
    std::vector<Length> all;
    for (const std::string_view word : list(key)) {
        const auto length = toLength(word);
        if (!length) complain(fmt::format("has {}=\"{}\", which is no number", key, word));
        all.push_back(length.value_or(Length()));
    }
    return all;
}

float Element::number(std::string_view key, float otherwise) const {
    const std::vector<Length> all = lengths(key);
    return all.empty() ? otherwise : all.front().of(1);
}

bool Element::yes(std::string_view key, bool otherwise) const {
    return has(key) ? oneOf(key, {"no", "yes"}) == 1 : otherwise;
}

Ink Element::ink(std::string_view key, std::string_view otherwise) const {
    return palette(text(key, otherwise));
}

std::size_t Element::oneOf(std::string_view key, std::initializer_list<std::string_view> words) const {
    const std::string* value = find(key);
    if (!value) return 0;
    const auto found = std::find(words.begin(), words.end(), *value);
    if (found != words.end()) return std::size_t(found - words.begin());
    complain(fmt::format("has {}=\"{}\"; known are {}", key, *value, fmt::join(words, ", ")));
    return 0;
}

void Element::complain(std::string_view what) const {
    logMissing("{}:{}: <{}> {}", file_ ? *file_ : "", line_, kind_, what);
}

void Element::complainOfUnread() const {
    for (const Attribute& attribute : attributes_)
        if (!attribute.read) complain("knows no " + attribute.key);
}

/*
 * Turns the name of a picture into characters, using a word list that `read` loads. `partsOf` cuts
 * the name into lower-case parts, `telling` tries them from the last to the first, and `spelled`
 * splits a part into known words. `label` and `glyph` share this path and differ in which half of
 * an entry they take; only `glyph` falls back to initials.
 */
#include "engine/Glossary.h"

#include <algorithm>
#include <cctype>
#include <vector>

#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/OwnFile.h"
#include "engine/Utf8.h"
#include "engine/Value.h"

namespace {

bool isLetter(char c) {
    return std::isalpha(static_cast<unsigned char>(c));
}

// "ui/shop_buyBtn2" is made of "shop", "buy" and "btn".
std::vector<std::string> partsOf(std::string_view name) {
    // Without a slash, `rfind` gives npos, and adding 1 wraps it to 0, so the whole name stays.
    name.remove_prefix(std::min(name.rfind('/') + 1, name.size()));
    std::vector<std::string> parts;
    char before = 0;
    for (const char c : name) {
        if (isLetter(c)) {
            // A capital starts a part only after a small letter: "buyBtn" is split, but
            // "HTTPServer" stays "httpserver".
            if (!isLetter(before) || (std::isupper(c) && std::islower(before))) parts.emplace_back();
            parts.back() += char(std::tolower(c));
        }
        before = c;
    }
    return parts;
}

}  // namespace

void Glossary::read(const std::string& file) {
    const Value words = readOwnFile(files().read(file).value_or("{}"), file);
    // Keys must be in lower case and have two letters or more to be found. Reading another file
    // adds to the entries and replaces equal keys.
    for (const auto& [part, written] : words.entries()) characters_[part.toString()] = written.toString();
}

// One part of a name, which may run several words together; nothing if one of them is unknown.
std::string Glossary::spelled(std::string_view part, bool whole) const {
    std::string all, glyph;
    while (!part.empty()) {
        auto word = characters_.end();
        // The longest known word wins, and the choice is not taken back: with "ab", "abc" and "cd"
        // known, "abcd" takes "abc" and fails at "d".
        for (std::size_t length = part.size(); length > 1 && word == characters_.end(); --length)
            word = characters_.find(std::string(part.substr(0, length)));
        if (word == characters_.end()) return {};
        part.remove_prefix(word->first.size());
        const std::string_view written = word->second;
        // "背包 囊" adds "背包" to the whole text and offers "囊" as the glyph. Without a space, the
        // glyph comes from the start of the text.
        const std::size_t space = std::min(written.find(' '), written.size());
        all += written.substr(0, space);
        if (glyph.empty()) glyph = utf8::cut(space < written.size() ? written.substr(space + 1) : written, 1);
    }
    return whole ? all : glyph;
}

// The last word that has characters tells most.
std::string Glossary::telling(const std::vector<std::string>& parts, bool whole) const {
    for (auto part = parts.rbegin(); part != parts.rend(); ++part)
        if (std::string written = spelled(*part, whole); !written.empty()) return written;
    return {};
}

std::string Glossary::label(std::string_view name) const {
    return telling(partsOf(name), true);
}

std::string Glossary::glyph(std::string_view name) const {
    const auto parts = partsOf(name);
    std::string letters = telling(parts, false);
    if (!letters.empty()) return letters;
    // "shop_buyBtn2" becomes "SB", from its first and last parts. A name without letters stays
    // empty.
    if (!parts.empty()) letters += char(std::toupper(parts.front()[0]));
    if (parts.size() > 1) letters += char(std::toupper(parts.back()[0]));
    return letters;
}

/*
 * Translates picture names with a word list. A name is split into lower-case parts, which are
 * tried from last to first, and each part is cut into known words from its beginning. The first
 * part that can be translated completely supplies the label or the glyph; for glyphs, initials are
 * the fallback. The words must be read before the first query, and only lower-case ones can match.
 */
#include "engine/ChinesePictureLabels.h"

#include <algorithm>
#include <cctype>
#include <vector>

#include "engine/AssetJson.h"
#include "engine/Files.h"
#include "engine/Json.h"
#include "engine/Log.h"
#include "engine/Utf8.h"

namespace {

bool isLetter(char c) {
    return std::isalpha(static_cast<unsigned char>(c));
}

// Splits a name such as "ui/shop_buyBtn2" into "shop", "buy" and "btn".
std::vector<std::string> splitName(std::string_view pictureName) {
    // Without a slash, rfind returns npos, and adding 1 wraps around to 0, so the whole name
    // stays.
    pictureName.remove_prefix(std::min(pictureName.rfind('/') + 1, pictureName.size()));
    std::vector<std::string> parts;
    char previous = 0;
    for (const char c : pictureName) {
        if (isLetter(c)) {
            // A part begins after a non-letter, or at a capital that follows a small letter:
            // "buyBtn" gives "buy" and "btn", but "HPBar" stays together as "hpbar".
            if (!isLetter(previous) || (std::isupper(c) && std::islower(previous))) parts.emplace_back();
            parts.back() += char(std::tolower(c));
        }
        previous = c;
    }
    return parts;
}

}  // namespace

void ChinesePictureLabels::readFile(const std::string& fileName) {
    const Json words = readAssetJson(fileName);
    for (const auto& [part, written] : words.entries()) labelAndGlyphByWord_[part.toString()] = written.toString();
}

// A part can consist of several words without a separator. If one of them is unknown, the result is empty.
std::string ChinesePictureLabels::chineseForPart(std::string_view namePart, Form form) const {
    std::string label, glyph;
    while (!namePart.empty()) {
        auto word = labelAndGlyphByWord_.end();
        // The longest known beginning wins and is not reconsidered: if "ab", "abc" and "cd" are
        // known, "abcd" takes "abc" and then fails on "d". Single letters are never looked up.
        for (std::size_t length = namePart.size(); length > 1 && word == labelAndGlyphByWord_.end(); --length)
            word = labelAndGlyphByWord_.find(std::string(namePart.substr(0, length)));
        if (word == labelAndGlyphByWord_.end()) return {};
        namePart.remove_prefix(word->first.size());
        const std::string_view translation = word->second;
        // "背包 囊" gives the label "背包" and the glyph "囊". Without a space, the glyph is the label's
        // first character. Labels of several words are joined, while the glyph comes from the
        // first word that yields one.
        const std::size_t space = std::min(translation.find(' '), translation.size());
        label += translation.substr(0, space);
        if (glyph.empty())
            glyph = utf8::firstCharacters(space < translation.size() ? translation.substr(space + 1) : translation, 1);
    }
    return form == Form::Label ? label : glyph;
}

// The last part of a name usually says most about the picture.
std::string ChinesePictureLabels::chineseForLastKnownPart(const std::vector<std::string>& nameParts, Form form) const {
    for (auto namePart = nameParts.rbegin(); namePart != nameParts.rend(); ++namePart)
        if (std::string translation = chineseForPart(*namePart, form); !translation.empty()) return translation;
    return {};
}

std::string ChinesePictureLabels::chineseLabel(std::string_view pictureName) const {
    return chineseForLastKnownPart(splitName(pictureName), Form::Label);
}

std::string ChinesePictureLabels::glyphOrInitials(std::string_view pictureName) const {
    const auto parts = splitName(pictureName);
    if (const std::string glyph = chineseForLastKnownPart(parts, Form::Glyph); !glyph.empty()) return glyph;
    std::string initials;
    if (!parts.empty()) initials += char(std::toupper(parts.front()[0]));
    // "ui/shop_buyBtn2" becomes "SB", from "shop" and "btn". A single part gives one initial, and
    // a name without letters gives "".
    if (parts.size() > 1) initials += char(std::toupper(parts.back()[0]));
    return initials;
}

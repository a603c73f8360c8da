/*
 * Decides whether a line may break between two characters, using punctuation tables and a simple
 * test for word characters.
 */
#include "engine/LineBreak.h"

namespace {

constexpr std::u32string_view neverAtLineStart = U"，。！？、；：·）》」』”’%…,.!?;:)]}";
constexpr std::u32string_view neverAtLineEnd = U"（《「『“‘([{";

bool isWordCharacter(char32_t c) {
    // Chinese characters lie above this range, so a line may break between two of them.
    return c > ' ' && c < 0x2e80 && neverAtLineStart.find(c) == neverAtLineStart.npos;
}

}  // namespace

bool canBreakBetween(char32_t before, char32_t after) {
    // Keeps "3.14" whole: '.' followed by '1' allows no break.
    const bool inNumber = (before == '.' || before == ',' || before == ':') && after >= '0' && after <= '9';
    if (after == ' ' || inNumber) return false;
    if (neverAtLineStart.find(after) != neverAtLineStart.npos || neverAtLineEnd.find(before) != neverAtLineEnd.npos)
        return false;
    return !(isWordCharacter(before) && isWordCharacter(after));
}

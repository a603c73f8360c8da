#pragma once
#include <string_view>
#include <vector>

bool canBreakBetween(char32_t before, char32_t after);

// The punctuation marks after which a line break looks best.
inline constexpr std::u32string_view preferredLineEnds = U"，。、；：！？";

// A last line of only one or two characters looks like a mistake, so some characters of the line before should move
// there. Returns the index of the first of them in `previousLine`, or the length of that line if none should move.
template <class Letter>
std::size_t firstIndexToMoveToLastLine(const std::vector<Letter>& previousLine, std::size_t lastLineLength) {
    constexpr std::size_t maxOrphanLength = 2, minLastLineLength = 4;  // Punctuation marks count.
    const std::size_t count = previousLine.size(), half = count / 2;
    if (lastLineLength > maxOrphanLength || count < 2 * minLastLineLength) return count;
    const auto canEndBefore = [&](std::size_t index) {
        const char32_t end = previousLine[index - 1].character;
        const bool isPicture = end == 0;  // Pictures stay with the text that follows them.
        return !isPicture && canBreakBetween(end, previousLine[index].character);
    };
    for (std::size_t from = count - 1; from > half; --from)
        if (preferredLineEnds.find(previousLine[from - 1].character) != preferredLineEnds.npos && canEndBefore(from))
            return from;
    std::size_t from = count + lastLineLength - minLastLineLength;
    while (from > half && !canEndBefore(from)) --from;
    return from > half ? from : count;
}

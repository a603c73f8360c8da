#pragma once
#include <string_view>
#include <vector>

bool canBreakBetween(char32_t before, char32_t after);  // whether a line may end between these two characters

inline constexpr std::u32string_view preferredLineEnds = U"，。、；：！？";  // behind which a line ends best

// One or two characters look lost on a last line, which has `last` of them, so that some of the line before go there as
// well: from which on, or its length if none.
template <class Letter>
std::size_t firstIndexToMoveToLastLine(const std::vector<Letter>& previousLine, std::size_t lastLineLength) {
    constexpr std::size_t maxOrphanLength = 2, minLastLineLength = 4;  // with the stop behind it
    const std::size_t count = previousLine.size(), half = count / 2;
    if (lastLineLength > maxOrphanLength || count < 2 * minLastLineLength) return count;
    const auto canEndBefore = [&](std::size_t index) {
        const char32_t end = previousLine[index - 1].character;  // none: a picture, which stays with what follows
        return end && canBreakBetween(end, previousLine[index].character);
    };
    for (std::size_t from = count - 1; from > half; --from)
        if (preferredLineEnds.find(previousLine[from - 1].character) != preferredLineEnds.npos && canEndBefore(from))
            return from;
    std::size_t from = count + lastLineLength - minLastLineLength;
    while (from > half && !canEndBefore(from)) --from;
    return from > half ? from : count;
}

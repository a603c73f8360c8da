#pragma once
#include <string_view>
#include <vector>

bool mayBreak(char32_t before, char32_t after);  // whether a line may end between these two characters

inline constexpr std::u32string_view endMarks = U"，。、；：！？";  // behind which a line ends best

// One or two characters look lost on a last line, which has `last` of them, so that some of the line before go there as
// well: from which on, or its length if none.
template <class Letter>
std::size_t firstForLast(const std::vector<Letter>& before, std::size_t last) {
    constexpr std::size_t lonely = 2, enough = 4;  // with the stop behind it
    const std::size_t count = before.size(), half = count / 2;
    if (last > lonely || count < 2 * enough) return count;
    const auto mayEnd = [&](std::size_t at) {
        const char32_t end = before[at - 1].character;  // none: a picture, which stays with what follows
        return end && mayBreak(end, before[at].character);
    };
    for (std::size_t from = count - 1; from > half; --from)
        if (endMarks.find(before[from - 1].character) != endMarks.npos && mayEnd(from)) return from;
    std::size_t from = count + last - enough;
    while (from > half && !mayEnd(from)) --from;
    return from > half ? from : count;
}

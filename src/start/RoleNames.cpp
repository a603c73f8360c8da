#include "start/RoleNames.h"

#include <algorithm>

#include "data/Tables.h"
#include "data/Texts.h"
#include "data/Words.h"
#include "engine/Random.h"
#include "engine/Utf8.h"

namespace {

constexpr std::size_t shortest = 2, longest = 12;  // in characters
constexpr int draws = 20;

bool fits(const std::string& name) {
    return utf8::count(name) >= shortest && utf8::count(name) <= longest;
}

std::string anyOf(const std::string& names) {
    const Table& all = table(names);
    return all.size() == 0 ? std::string() : all.rows()[theRandom().between(0, all.size() - 1)]["name"].toString();
}

// Pictures, and what joins or colours them. Stars, arrows and the like are letters.
bool isEmoji(char32_t c) {
    static constexpr std::pair<char32_t, char32_t> blocks[] = {
        {0x200d, 0x200d}, {0x20e3, 0x20e3}, {0x231a, 0x23ff}, {0x2600, 0x2604},   {0x2607, 0x263f},  {0x2643, 0x27bf},
        {0x2b05, 0x2b55}, {0xe000, 0xf8ff}, {0xfe00, 0xfe0f}, {0x1f000, 0x1ffff}, {0xe0000, 0xe007f}};
    return std::ranges::any_of(blocks, [c](const auto& block) { return c >= block.first && c <= block.second; });
}

}  // namespace

std::string drawName(int card) {
    std::string name;
    for (int i = 0; i < draws; ++i) {
        const std::string family = anyOf("data_playername_first_name");
        name = family + anyOf(card == 1 ? "data_playername_male" : "data_playername_female");
        if (!family.empty() && fits(name)) break;
    }
    return name;
}

std::string nameProblem(const std::string& name, bool drawn) {
    if (name.empty()) return tr("@CreatePlayerName");
    if (std::ranges::any_of(utf8::points(name), isEmoji)) return tr("@HintErrorTyping");
    if (!drawn && (isWatched(name) || isBlocked(name))) return tr("@ContentSensitive");
    return fits(name) ? "" : tr("@PlayerNameError");
}

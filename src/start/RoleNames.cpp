/*
 * Draws random role names from data tables and tells the player what is wrong with a name. A drawn
 * name joins an entry of one table with an entry of a second table that depends on the character.
 * Both functions share the same length limits.
 */
#include "start/RoleNames.h"

#include <algorithm>

#include "data/ForbiddenWords.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Random.h"
#include "engine/Utf8.h"

namespace {

constexpr std::size_t minCharacters = 2, maxCharacters = 12;
constexpr int maxTries = 20;

// Counts characters and not bytes: a name of two Chinese characters takes six bytes in UTF-8 and
// is just long enough.
bool hasValidLength(const std::string& name) {
    return utf8::characterCount(name) >= minCharacters && utf8::characterCount(name) <= maxCharacters;
}

std::string randomNameFrom(const std::string& names) {
    const Table& all = table(names);
    // The range from 0 to size - 1 needs at least one row, hence the empty string for an empty
    // table.
    return all.size() == 0 ? std::string() : all.rows()[theRandom().between(0, all.size() - 1)]["name"].toString();
}

}  // namespace

std::string randomRoleName(int characterCardId) {
    std::string name;
    for (int i = 0; i < maxTries; ++i) {
        const std::string family = randomNameFrom("data_playername_first_name");
        name = family + randomNameFrom(characterCardId == 1 ? "data_playername_male" : "data_playername_female");
        if (!family.empty() && hasValidLength(name)) break;
    }
    // After 20 misfits the last draw is returned as it is, so the caller still has to check it.
    return name;
}

std::string nameProblemText(const std::string& name, bool allowsForbiddenWords) {
    if (name.empty()) return tr("@CreatePlayerName");
    if (hasEmoji(name)) return tr("@HintErrorTyping");
    if (!allowsForbiddenWords && isForbiddenInNames(name)) return tr("@ContentSensitive");
    return hasValidLength(name) ? "" : tr("@PlayerNameError", minCharacters, maxCharacters);
}

/*
 * Converts squads to and from text, reads the heroes who can be chosen and adjusts a squad to
 * them. A saved squad can be parsed first, then cleared of heroes who are gone, and then given the
 * player's own figure. Cells run from 1 to `maxSquadSize`, and 0 stands for no cell.
 */
#include "game/Player/Squad.h"

#include "data/FighterDefinition.h"
#include "game/Player/SupportLineUp.h"

std::string squadToText(const Squad& squad) {
    // Each member ends with a comma, even the last one. An empty squad becomes "[]".
    std::string text = "[";
    for (const SquadMember& member : squad) text += fmt::format("[{},{}],", member.heroInstanceId, member.cell);
    return text + "]";
}

Squad squadFromText(const std::string& text) {
    Squad squad;
    // Every opening bracket is tried as the start of a member. In "[[101,1],]" the outer one is
    // followed directly by another bracket and skipped, and the second one yields hero 101 in cell
    // 1.
    for (std::size_t start = text.find('['); start != text.npos; start = text.find('[', start + 1)) {
        const std::size_t comma = text.find_first_of("[],", start + 1);
        if (comma == text.npos || comma == start + 1 || text[comma] != ',') continue;
        const std::string cell = text.substr(comma + 1, 2);
        // The two characters after the comma must be a digit from 1 to 6 and the closing bracket,
        // so "12]" is rejected. The 6 has to match `maxSquadSize`.
        if (cell.size() < 2 || cell[0] < '1' || cell[0] > '6' || cell[1] != ']') continue;
        const SquadMember member{text.substr(start + 1, comma - start - 1), cell[0] - '0'};
        const bool isValid = std::ranges::none_of(squad, [&](const SquadMember& other) {
            return other.heroInstanceId == member.heroInstanceId || other.cell == member.cell;
        });
        // Of two entries with the same hero or the same cell, the first one stays.
        if (isValid) squad.push_back(member);
    }
    return squad;
}

// The lowest number wins: with cells 1 and 3 taken, the result is 2.
int firstFreeCell(const Squad& squad) {
    for (int cell = 1; cell <= maxSquadSize; ++cell)
        if (!std::ranges::count(squad, cell, &SquadMember::cell)) return cell;
    return 0;
}

Candidate::Candidate(const Json& record)
    : Item(Item::hero(record["resId"].toInt(), record["cls"].toInt())),
      instanceId(record[record.has("cardId") ? "cardId" : "id"].toString()),
      level(record["level"].toInt()),
      stars(record["star"].toInt()),
      cellInDefaultSquad(record["pos"].toInt()),
      hasFought(record["isUse"].toInt() == 1) {
    // Servers may send cells that do not exist.
    if (cellInDefaultSquad < 0 || cellInDefaultSquad > maxSquadSize) cellInDefaultSquad = 0;
    costumeId = record["fashionId"].toInt(playerCharacterValueOrZero);
    // Without "life" the health stays unset, and `isDead` returns false.
    if (record.has("life")) health = SoftCappedAmount{record["life"].toInt(), record["initLife"].toInt()};
}

// Ascending order needs the numbers negated: an aptitude of 15 becomes -15 and comes before -12.
// False sorts before true, which puts the player's character in front.
std::tuple<bool, int, int, int> playerThenStrongestKey(const Candidate& hero) {
    const int aptitude = FighterDefinition(hero.id, hero.rank).valueAtRank("arr_zizhi").toInt();
    return {!hero.isAnyPlayersCharacter(), -aptitude, -hero.rank, -hero.level};
}

List<Candidate> candidatesFrom(const Json& list) {
    List<Candidate> candidates;
    for (const Json& record : list) candidates.emplace_back(record);
    return candidates;
}

void removeUnavailable(Squad& squad, const List<Candidate>& availableHeroes, SupporterRule supporterRule) {
    std::erase_if(squad, [&](const SquadMember& member) {
        const auto hero = std::ranges::find(availableHeroes, member.heroInstanceId, &Candidate::instanceId);
        // Supporters are matched by hero id, not by instance id as in the search above.
        return hero == availableHeroes.end() ||
               (supporterRule == SupporterRule::Excluded && supportLineUp().slotOfHero(hero->id));
    });
}

void ensurePlayerCharacter(Squad& squad, const List<Candidate>& availableHeroes) {
    const auto playerFigure = std::ranges::find_if(availableHeroes, &Candidate::isAnyPlayersCharacter);
    if (playerFigure == availableHeroes.end() ||
        std::ranges::count(squad, playerFigure->instanceId, &SquadMember::heroInstanceId))
        return;
    // The last hero goes before a cell is chosen, so the freed cell can be given to the player's
    // figure. If that hero stood in cell 4 of a full squad, cell 4 is the only free one.
    if (int(squad.size()) >= maxSquadSize) squad.pop_back();
    const bool canKeepCell = playerFigure->cellInDefaultSquad > 0 &&
                             !std::ranges::count(squad, playerFigure->cellInDefaultSquad, &SquadMember::cell);
    squad.push_back({playerFigure->instanceId, canKeepCell ? playerFigure->cellInDefaultSquad : firstFreeCell(squad)});
}

#pragma once
#include <string>

#include "data/Json.h"
#include "engine/List.h"

// The dragons that many players fight together. The guild's boss is also the beast that guards a city.
inline constexpr int worldBossHeroId = 4901, guildBossHeroId = 4902;

// The table row ("card") of a hero or an enemy. The rows of enemies are spread over several tables, each of which is
// read when one of its cards is first needed. For an unknown card all columns are empty.
class FighterDefinition {
public:
    // Posted with the card id as text when an unknown card is first asked for.
    static constexpr const char* unknownCardFoundNotice = "fighter.unknown";

    explicit FighterDefinition(const Json& cardId, int rank = 0);

    bool isKnown() const { return !row_.isNull(); }
    const Json& row() const { return row_; }
    Json operator[](std::string_view column) const { return row_[column]; }

    // For columns that hold a list with one entry for each rank. Ranks beyond the list have its last entry.
    Json valueAtRank(std::string_view column) const;

    int quality() const;  // from 1 to 6
    std::string description() const { return cardListRow_["describe"].toString(); }
    List<int> possibleFateIds() const;  // at most six

private:
    Json cardListRow_;  // in the table that lists all cards
    Json row_;          // in the card's own table, which may be the same
    int rank_;
};

// Talents that the server doesn't mention have level 1.
int talentLevel(const Json& heroRecord, int talentIndex);

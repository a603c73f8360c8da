/*
 * Finds a card's row in two steps: the list of all cards names the table that holds the card's own
 * row. The constructor does both steps, and the other methods only read the rows it kept. An id
 * without a row is reported once.
 */
#include "data/FighterDefinition.h"

#include <set>

#include "data/OptionalColumnsRegistrar.h"
#include "data/Tables.h"
#include "engine/Context.h"
#include "engine/Log.h"
#include "engine/Scope.h"

namespace {
const OptionalColumnsRegistrar optionalColumns{
    "data_card_card", {"advance", "autoadd", "lysis",         "sale",       "price",      "exp",       "battleSound",
                       "lead",    "base",    "skill",         "angerSkill", "groupSkill", "arr_point", "talent",
                       "fate1",   "sex",     "arr_role_icon", "silver",     "dropway",    "groupNeed", "groupDes"}};

// The unknown cards that were reported already.
struct UnknownCards {
    std::set<std::string> ids;
};
}  // namespace

FighterDefinition::FighterDefinition(const Json& cardId, int rank)
    : cardListRow_(table("data_card_card").find(cardId)), rank_(std::max(rank, 0)) {
    // Without a table name, or with "0", the listed row is also the card's own. An id missing from
    // the list takes this way too and ends with an empty row.
    const std::string tablePart = cardListRow_["table"].toString("0");
    row_ = tablePart == "0" ? cardListRow_ : table("data_" + tablePart + "_card").find(cardId);
    // `insert` tells by `second` whether the id is new, so repeated lookups of one unknown card
    // don't fill the log.
    if (isKnown() || !context().service<UnknownCards>().ids.insert(cardId.toString()).second) return;
    logDefect("unknown card {}", cardId.toString());
    postNotice(unknownCardFoundNotice, cardId.toString());
}

Json FighterDefinition::valueAtRank(std::string_view column) const {
    const Json valuesByRank = row_[column];
    // With three entries, rank 5 reads index 2.
    return valuesByRank[std::min(rank_, int(valuesByRank.listSize()) - 1)];
}

int FighterDefinition::quality() const {
    const int star = valueAtRank("star").toInt();
    // A star out of range isn't clamped: 7 gives 1, not 6.
    return star < 1 || star > 6 ? 1 : star;
}

List<int> FighterDefinition::possibleFateIds() const {
    List<int> fates;
    for (const Json& fate : row_["fate1"])
        if (fates.size() < 6) fates.push_back(fate.toInt());
    return fates;
}

int talentLevel(const Json& heroRecord, int talentIndex) {
    return heroRecord["shenLvAry"][talentIndex].toInt(1);
}

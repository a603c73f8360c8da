#pragma once
#include <string>

#include "data/Json.h"
#include "engine/List.h"

// A fighter as the tables know it. What enemies can do stands in tables of their own, each read once one of its cards
// is asked for. An unknown card answers like an empty row.
class FighterData {
public:
    static constexpr const char* unknownCardNotice = "HeroCard.unknown";  // posted with its id, as text, the first time

    explicit FighterData(const Json& cardId, int rank = 0);

    bool isKnown() const { return !row_.isNull(); }
    const Json& row() const { return row_; }
    Json operator[](std::string_view column) const { return row_[column]; }
    Json valueAtRank(std::string_view column) const;  // of columns with one entry a class; the last serves all above it

    int quality() const;  // 1 to 6, at this class
    std::string description() const { return listedRow_["describe"].toString(); }
    List<int> fateIds() const;  // in the order in which they show, at most six

private:
    Json listedRow_, row_;  // of the table of all cards, and of its own
    int rank_;
};

// The level of one of a hero's talents, whose places count from 0. A talent for which the servers tell none has
// level 1.
int talentLevel(const Json& heroRecord, int talentIndex);

#pragma once
#include <string>

#include "data/Value.h"
#include "engine/List.h"

// A fighter as the tables know it. What enemies can do stands in tables of their own, each read once one of its cards
// is asked for. An unknown card answers like an empty row.
class HeroCard {
public:
    static constexpr const char* unknown = "HeroCard.unknown";  // posted with its id, as text, the first time

    explicit HeroCard(const Value& id, int cls = 0);

    bool known() const { return !row_.isNull(); }
    const Value& row() const { return row_; }
    Value operator[](std::string_view column) const { return row_[column]; }
    Value ofClass(std::string_view column) const;  // of columns with one entry a class; the last serves all above it

    int quality() const;  // 1 to 6, at this class
    std::string describe() const { return listed_["describe"].toString(); }
    List<int> fates() const;  // in the order in which they show, at most six

private:
    Value listed_, row_;  // of the table of all cards, and of its own
    int cls_;
};

// The level of one of a hero's talents, whose places count from 0. A talent for which the servers tell none has level 1.
int talentLevel(const Value& hero, int place);

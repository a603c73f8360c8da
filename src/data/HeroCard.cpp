/*
 * Answers for a fighter's card from two rows, one in the list of all cards and one in the card's
 * own table. The constructor finds both and reports an id that has no row. `ofClass` then picks
 * the entry for the class, and `quality` builds on it.
 */
#include "data/HeroCard.h"

#include <set>

#include "data/SomeRows.h"
#include "data/Tables.h"
#include "engine/Context.h"
#include "engine/Log.h"
#include "engine/Scope.h"

namespace {
const SomeRows someCards{"data_card_card",
                         {"advance", "autoadd", "lysis",         "sale",       "price",      "exp",       "battleSound",
                          "lead",    "base",    "skill",         "angerSkill", "groupSkill", "arr_point", "talent",
                          "fate1",   "sex",     "arr_role_icon", "silver",     "dropway",    "groupNeed", "groupDes"}};

// Kept by the context and not by a card, since cards come and go while an id is to be reported
// once.
struct Unknown {
    std::set<std::string> ids;
};
}  // namespace

HeroCard::HeroCard(const Value& id, int cls) : listed_(table("data_card_card").find(id)), cls_(std::max(cls, 0)) {
    const std::string part = listed_["table"].toString("0");
    row_ = part == "0" ? listed_ : table("data_" + part + "_card").find(id);
    // Known cards leave at the first condition, so only unknown ids enter the set.
    if (known() || !context().service<Unknown>().ids.insert(id.toString()).second) return;
    logMissing("there is no card {}", id.toString());
    post(unknown, id.toString());
}

Value HeroCard::ofClass(std::string_view column) const {
    const Value all = row_[column];
    // With four entries, class 1 reads index 1 and class 9 reads index 3.
    return all[std::min(cls_, int(all.size()) - 1)];
}

int HeroCard::quality() const {
    const int star = ofClass("star").toInt();
    return star < 1 || star > 6 ? 1 : star;
}

List<int> HeroCard::fates() const {
    List<int> fates;
    for (const Value& fate : row_["fate1"])
        if (fates.size() < 6) fates.push_back(fate.toInt());
    return fates;
}

int talentLevel(const Value& hero, int place) {
    return hero["shenLvAry"][place].toInt(1);
}

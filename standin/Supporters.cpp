/*
 * Answers the requests that list, open, fill and level the support positions, and adds up what
 * these give to the fighting heroes. Each change goes through storeFields, which rewrites the
 * account's "supports" object. supportBonuses derives the totals from that object and the design
 * tables on each call, so no stored sum can go stale. Setting a hero and raising a level do their
 * changes inside changeLineUp, and their replies are built afterwards, so they show the new
 * totals.
 */
#include "standin/Supporters.h"

#include <cmath>

#include "standin/Account.h"
#include "standin/DesignTables.h"
#include "standin/LineUp.h"

// Supporters: heroes who do not fight but pass on a share of their values. The account stores them as {position:
// {"level", "hero"}}. This file also answers how strong a chosen squad is.
namespace {

constexpr BagKind heroBag = BagKind::Hero;
constexpr int charmId = 61;

// Refuses a position that the design table lacks, so callers can read the row's columns without a
// null check.
Json positionRow(const Json& place) {
    const Json row = designTable("data_helper_helper").find(place);
    if (row.isNull()) throw RequestRefused{ErrorCode::InvalidParameters, "the position does not exist"};
    return row;
}

// A position counts as open once it has an entry in "supports", even at level 0 and without a
// hero.
Json requiredOpenPosition(const Account& account, const Json& place) {
    const Json there = account["supports"][place.toString()];
    if (there.isNull()) throw RequestRefused{ErrorCode::InvalidParameters, "the position is not open"};
    return there;
}

// Replaces only the given fields of one position and keeps its others, so a new hero leaves the
// level alone and a new level leaves the hero. A position without an entry gets one, which is how
// openNewPosition creates it.
void storeFields(Account& account, const Json& place, const std::vector<Json::Entry>& entries) {
    const Json all = account["supports"], there = all[place.toString()];
    account["supports"] = all.with({{place.toString(), there.with(entries)}});
}

// The indices of the values that a position passes on.
std::vector<int> sharedValueIndices(const Json& row) {
    // The indices count from 0 and fit both the hero's values and the list in supportBonuses. Type
    // 1 gives index 0 and type 2 gives index 1, while type 3 passes on two values at once, 2 and
    // 3.
    const int kind = row["type"].toInt();
    return kind == 3 ? std::vector{2, 3} : std::vector{kind - 1};
}

std::vector<Json> bonusTotals(const Account& account) {
    std::vector<Json> all;
    // The cast drops the fraction that the unlocked values may add, so replies carry whole
    // numbers.
    for (const auto& [property, value] : supportBonuses(account)) all.push_back((long long)value);
    return all;
}

Json supporterRecord(const Account& account, const Json& there) {
    // An open position without a hero stores an empty text. It is answered here, before the lookup
    // in the bag, with resId 0.
    if (there["hero"].toString().empty()) return Json::object({{"level", there["level"]}, {"resId", 0}});
    const Json hero = account.findItem(heroBag, there["hero"]);
    return Json::object({{"level", there["level"]},
                         {"id", hero["_id"]},
                         {"resId", hero["resId"]},
                         {"lv", hero["level"]},
                         {"cls", hero["cls"]},
                         {"base", heroPageValues(account, hero)}});
}

Json listSupporters(const Account& account) {
    std::vector<Json::Entry> places;
    for (const auto& [place, there] : account["supports"].entries())
        places.push_back({place, supporterRecord(account, there)});
    return Json::object({{"0", ""},
                         {"totalProArr", bonusTotals(account)},
                         {"supports", Json::object(places)},
                         {"fu", account.itemCount(charmId)}});
}

Json openNewPosition(Account& account, const Json& parameters) {
    const Json row = positionRow(parameters["pos"]);
    const int place = parameters["pos"].toInt();
    if (account["supports"].has(std::to_string(place)))
        throw RequestRefused{ErrorCode::InvalidParameters, "the position is already open"};
    // Positions open in order: position 3 needs an entry for 2, and only position 1 needs none
    // before it. This check and the one for a second opening come before the payment, so a refused
    // request costs nothing.
    if (place > 1) requiredOpenPosition(account, place - 1);
    account.pay(row["goldType"].toInt() == 1 ? StoredName("silver") : "gold", row["expend"].toLong());
    storeFields(account, place, {{"level", 0}, {"hero", ""}});
    return Json::array({place, 0, account["gold"]});
}

Json setSupporter(Account& account, const Json& parameters) {
    const Json hero = account.findItem(heroBag, parameters["id"]),
               before = requiredOpenPosition(account, parameters["pos"])["hero"];
    // A hero can hold one place only, either in the line-up or as a supporter. This also refuses
    // to set the hero who already holds this very position.
    if (hero["pos"].toInt() > 0 || hero["supportPos"].toInt() > 0)
        throw RequestRefused{ErrorCode::InvalidParameters, "the hero is already in use"};
    changeLineUp(account, [&] {
        // The link is stored on both sides, as the hero's supportPos and the position's hero. The
        // former hero must be released here, or he would still count as in use and could not be
        // set anywhere again.
        if (!before.toString().empty()) account.changeItem(heroBag, before, {{"supportPos", 0}});
        account.changeItem(heroBag, hero["_id"], {{"supportPos", parameters["pos"].toInt()}});
        storeFields(account, parameters["pos"], {{"hero", hero["_id"]}});
    });
    return Json::object({{"0", ""},
                         {"supportPos", parameters["pos"].toInt()},
                         {"roleCard", supporterRecord(account, requiredOpenPosition(account, parameters["pos"]))},
                         {"totalProArr", bonusTotals(account)}});
}

Json raisePositionLevel(Account& account, const Json& parameters) {
    // This is the level to be reached, and its row holds the costs: going from level 4 to 5 reads
    // row 5. No row means that the position is already at the top.
    const int level = requiredOpenPosition(account, parameters["pos"])["level"].toInt() + 1;
    const Json step = designTable("data_helperlevel_helperlevel").find(level);
    if (step.isNull()) throw RequestRefused{ErrorCode::InvalidParameters, "the position has the highest level"};
    // Checked before the silver is paid, so that a player who lacks charms loses no silver.
    if (account.itemCount(charmId) < step["itemNum"].toLong()) throw RequestRefused{ErrorCode::NotEnoughItems};
    account.pay("silver", step["expend"].toLong());
    account.takeItems(charmId, step["itemNum"].toLong());
    changeLineUp(account, [&] { storeFields(account, parameters["pos"], {{"level", level}}); });
    return Json::object({{"0", ""},
                         {"fu", account.itemCount(charmId)},
                         {"totalProArr", bonusTotals(account)},
                         {"supportPos", parameters["pos"].toInt()},
                         {"level", level},
                         {"silver", account["silver"]}});
}

Json squadPowerReply(const Account& account, const Json& parameters) {
    const std::string squad = parameters["fmt"].toString();
    // A squad without cells has power 0 and is answered without building fighters.
    return Json::object(
        {{"0", ""}, {"zdl", squadCells(squad).empty() ? 0 : totalPower(squadFighters(account, squad))}});
}

}  // namespace

Bonuses supportBonuses(const Account& account) {
    // The order matters, as the code below reaches the entries by index 0 to 3 and not by their
    // keys 21 to 24.
    Bonuses all = {{21, 0}, {22, 0}, {23, 0}, {24, 0}};
    for (const auto& [place, there] : account["supports"].entries()) {
        const Json row = positionRow(place);
        const int level = there["level"].toInt();
        // The three lists of the row run in parallel. An entry counts from its unlock level on,
        // and properties 81 to 84 map to the indices 0 to 3. This happens before the test for a
        // hero, so an empty position still gives its unlocked values.
        for (int i = 0; i < int(row["unlockLevel"].listSize()); ++i)
            if (row["unlockLevel"][i].toInt() <= level)
                all[std::size_t(row["unlockproperty"][i].toInt() - 81)].second += row["value"][i].toDouble();
        if (there["hero"].toString().empty()) continue;
        const Json hero = account.findItem(heroBag, there["hero"]);
        const std::vector<Json> worth = heroPageValues(account, hero);
        for (const int property : sharedValueIndices(row))
            all[std::size_t(property)].second +=
                std::floor(worth[std::size_t(property)].toDouble() *
                           (row["property"].toDouble() + level * row["propertyUp"].toDouble()));
    }
    return all;
}

const StoredNamesRegistration supportersStoredNames = {"supports"};
const HandlerRegistration supportersHandlers = {{"fmt.helpLine", listSupporters},
                                                {"fmt.openHelp", openNewPosition},
                                                {"fmt.changeHelp", setSupporter},
                                                {"fmt.upLevelHelp", raisePositionLevel},
                                                {"swordfight.combat", squadPowerReply}};

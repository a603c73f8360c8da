#include "standin/Supporters.h"

#include <cmath>

#include "standin/Account.h"
#include "standin/Design.h"
#include "standin/LineUp.h"

// Supporters: heroes who do not fight but pass on a share of their values. The account stores them as {position:
// {"level", "hero"}}. This file also answers how strong a chosen squad is.
namespace {

constexpr BagKind heroes = BagKind::Hero;
constexpr int charm = 61, noCharms = 300001, notOpen = -2;

Json rowOf(const Json& place) {
    const Json row = designTable("data_helper_helper").find(place);
    if (row.isNull()) throw RequestRefused{notOpen, "there is no such place"};
    return row;
}

Json placeOf(Account& account, const Json& place) {
    const Json there = account["supports"][place.toString()];
    if (there.isNull()) throw RequestRefused{notOpen, "that place is not open"};
    return there;
}

void set(Account& account, const Json& place, const std::vector<Json::Entry>& entries) {
    const Json all = account["supports"], there = all[place.toString()];
    account["supports"] = all.with({{place.toString(), there.with(entries)}});
}

// The indices of the values that a position passes on.
std::vector<int> passedOn(const Json& row) {
    const int kind = row["type"].toInt();
    return kind == 3 ? std::vector{2, 3} : std::vector{kind - 1};
}

std::vector<Json> totals(Account& account) {
    std::vector<Json> all;
    for (const auto& [property, value] : supportBonuses(account)) all.push_back((long long)value);
    return all;
}

Json listed(Account& account, const Json& there) {
    if (there["hero"].toString().empty()) return Json::object({{"level", there["level"]}, {"resId", 0}});
    const Json hero = account.findItem(heroes, there["hero"]);
    return Json::object({{"level", there["level"]},
                         {"id", hero["_id"]},
                         {"resId", hero["resId"]},
                         {"lv", hero["level"]},
                         {"cls", hero["cls"]},
                         {"base", heroPageValues(account, hero)}});
}

Json list(Account& account) {
    std::vector<Json::Entry> places;
    for (const auto& [place, there] : account["supports"].entries()) places.push_back({place, listed(account, there)});
    return Json::object({{"0", ""},
                         {"totalProArr", totals(account)},
                         {"supports", Json::object(places)},
                         {"fu", account.itemCount(charm)}});
}

Json open(Account& account, const Json& asked) {
    const Json row = rowOf(asked["pos"]);
    const int place = asked["pos"].toInt();
    if (account["supports"].has(std::to_string(place))) throw RequestRefused{notOpen, "that place is open already"};
    if (place > 1) placeOf(account, place - 1);
    account.pay(row["goldType"].toInt() == 1 ? StoredName("silver") : "gold", row["expend"].toLong());
    set(account, place, {{"level", 0}, {"hero", ""}});
    return Json::array({place, 0, account["gold"]});
}

Json send(Account& account, const Json& asked) {
    const Json hero = account.findItem(heroes, asked["id"]), before = placeOf(account, asked["pos"])["hero"];
    if (hero["pos"].toInt() > 0 || hero["supportPos"].toInt() > 0) throw RequestRefused{notOpen, "he stands elsewhere"};
    changeLineUp(account, [&] {
        if (!before.toString().empty()) account.changeItem(heroes, before, {{"supportPos", 0}});
        account.changeItem(heroes, hero["_id"], {{"supportPos", asked["pos"].toInt()}});
        set(account, asked["pos"], {{"hero", hero["_id"]}});
    });
    return Json::object({{"0", ""},
                         {"supportPos", asked["pos"].toInt()},
                         {"roleCard", listed(account, placeOf(account, asked["pos"]))},
                         {"totalProArr", totals(account)}});
}

Json raise(Account& account, const Json& asked) {
    const int level = placeOf(account, asked["pos"])["level"].toInt() + 1;
    const Json step = designTable("data_helperlevel_helperlevel").find(level);
    if (step.isNull()) throw RequestRefused{notOpen, "that is the highest level"};
    if (account.itemCount(charm) < step["itemNum"].toLong()) throw RequestRefused{noCharms};
    account.pay("silver", step["expend"].toLong());
    account.takeItems(charm, step["itemNum"].toLong());
    changeLineUp(account, [&] { set(account, asked["pos"], {{"level", level}}); });
    return Json::object({{"0", ""},
                         {"fu", account.itemCount(charm)},
                         {"totalProArr", totals(account)},
                         {"supportPos", asked["pos"].toInt()},
                         {"level", level},
                         {"silver", account["silver"]}});
}

Json power(Account& account, const Json& asked) {
    const std::string squad = asked["fmt"].toString();
    return Json::object(
        {{"0", ""}, {"zdl", squadCells(squad).empty() ? 0 : totalPower(squadFighters(account, squad))}});
}

}  // namespace

Bonuses supportBonuses(Account& account) {
    Bonuses all = {{21, 0}, {22, 0}, {23, 0}, {24, 0}};
    for (const auto& [place, there] : account["supports"].entries()) {
        const Json row = rowOf(place);
        const int level = there["level"].toInt();
        for (int i = 0; i < int(row["unlockLevel"].size()); ++i)
            if (row["unlockLevel"][i].toInt() <= level)
                all[std::size_t(row["unlockproperty"][i].toInt() - 81)].second += row["value"][i].toDouble();
        if (there["hero"].toString().empty()) continue;
        const Json hero = account.findItem(heroes, there["hero"]);
        const std::vector<Json> worth = heroPageValues(account, hero);
        for (const int property : passedOn(row))
            all[std::size_t(property)].second +=
                std::floor(worth[std::size_t(property)].toDouble() *
                           (row["property"].toDouble() + level * row["propertyUp"].toDouble()));
    }
    return all;
}

const StoredNamesRegistration supportersKeeps = {"supports"};
const HandlerRegistration supportersAnswers = {{"fmt.helpLine", list},
                                               {"fmt.openHelp", open},
                                               {"fmt.changeHelp", send},
                                               {"fmt.upLevelHelp", raise},
                                               {"swordfight.combat", power}};

#include "standin/Supporters.h"

#include <cmath>

#include "standin/Account.h"
#include "standin/Design.h"
#include "standin/LineUp.h"

// Who stands behind the six who fight: {place: {"level", "hero"}} in the account. And how strong a line-up is that was
// chosen for one fight.
namespace {

constexpr BAG_TYPE heroes = BAG_TYPE::xiake;
constexpr int charm = 61, noCharms = 300001, notOpen = -2;

Value rowOf(const Value& place) {
    const Value row = design("data_helper_helper").find(place);
    if (row.isNull()) throw Refused{notOpen, "there is no such place"};
    return row;
}

Value placeOf(Account& account, const Value& place) {
    const Value there = account["supports"][place.toString()];
    if (there.isNull()) throw Refused{notOpen, "that place is not open"};
    return there;
}

void set(Account& account, const Value& place, const std::vector<Value::Entry>& entries) {
    const Value all = account["supports"], there = all[place.toString()];
    account["supports"] = all.with({{place.toString(), there.with(entries)}});
}

// The properties that a place passes on, from 0.
std::vector<int> passedOn(const Value& row) {
    const int kind = row["type"].toInt();
    return kind == 3 ? std::vector{2, 3} : std::vector{kind - 1};
}

std::vector<Value> totals(Account& account) {
    std::vector<Value> all;
    for (const auto& [property, value] : supportersGive(account)) all.push_back((long long)value);
    return all;
}

Value listed(Account& account, const Value& there) {
    if (there["hero"].toString().empty()) return Value::object({{"level", there["level"]}, {"resId", 0}});
    const Value hero = account.find(heroes, there["hero"]);
    return Value::object({{"level", there["level"]},
                          {"id", hero["_id"]},
                          {"resId", hero["resId"]},
                          {"lv", hero["level"]},
                          {"cls", hero["cls"]},
                          {"base", worthOf(account, hero)}});
}

Value list(Account& account) {
    std::vector<Value::Entry> places;
    for (const auto& [place, there] : account["supports"].entries()) places.push_back({place, listed(account, there)});
    return Value::object({{"0", ""},
                          {"totalProArr", totals(account)},
                          {"supports", Value::object(places)},
                          {"fu", account.count(charm)}});
}

Value open(Account& account, const Value& asked) {
    const Value row = rowOf(asked["pos"]);
    const int place = asked["pos"].toInt();
    if (account["supports"].has(std::to_string(place))) throw Refused{notOpen, "that place is open already"};
    if (place > 1) placeOf(account, place - 1);
    account.spend(row["goldType"].toInt() == 1 ? Name("silver") : "gold", row["expend"].toLong());
    set(account, place, {{"level", 0}, {"hero", ""}});
    return Value::array({place, 0, account["gold"]});
}

Value send(Account& account, const Value& asked) {
    const Value hero = account.find(heroes, asked["id"]), before = placeOf(account, asked["pos"])["hero"];
    if (hero["pos"].toInt() > 0 || hero["supportPos"].toInt() > 0) throw Refused{notOpen, "he stands elsewhere"};
    changeLineUp(account, [&] {
        if (!before.toString().empty()) account.change(heroes, before, {{"supportPos", 0}});
        account.change(heroes, hero["_id"], {{"supportPos", asked["pos"].toInt()}});
        set(account, asked["pos"], {{"hero", hero["_id"]}});
    });
    return Value::object({{"0", ""},
                          {"supportPos", asked["pos"].toInt()},
                          {"roleCard", listed(account, placeOf(account, asked["pos"]))},
                          {"totalProArr", totals(account)}});
}

Value raise(Account& account, const Value& asked) {
    const int level = placeOf(account, asked["pos"])["level"].toInt() + 1;
    const Value step = design("data_helperlevel_helperlevel").find(level);
    if (step.isNull()) throw Refused{notOpen, "that is the highest level"};
    if (account.count(charm) < step["itemNum"].toLong()) throw Refused{noCharms};
    account.spend("silver", step["expend"].toLong());
    account.take(charm, step["itemNum"].toLong());
    changeLineUp(account, [&] { set(account, asked["pos"], {{"level", level}}); });
    return Value::object({{"0", ""},
                          {"fu", account.count(charm)},
                          {"totalProArr", totals(account)},
                          {"supportPos", asked["pos"].toInt()},
                          {"level", level},
                          {"silver", account["silver"]}});
}

Value power(Account& account, const Value& asked) {
    const std::string squad = asked["fmt"].toString();
    return Value::object({{"0", ""}, {"zdl", placesIn(squad).empty() ? 0 : powerOf(warriorsIn(account, squad))}});
}

}  // namespace

Gifts supportersGive(Account& account) {
    Gifts all = {{21, 0}, {22, 0}, {23, 0}, {24, 0}};
    for (const auto& [place, there] : account["supports"].entries()) {
        const Value row = rowOf(place);
        const int level = there["level"].toInt();
        for (int i = 0; i < int(row["unlockLevel"].size()); ++i)
            if (row["unlockLevel"][i].toInt() <= level)
                all[std::size_t(row["unlockproperty"][i].toInt() - 81)].second += row["value"][i].toDouble();
        if (there["hero"].toString().empty()) continue;
        const Value hero = account.find(heroes, there["hero"]);
        const std::vector<Value> worth = worthOf(account, hero);
        for (const int property : passedOn(row))
            all[std::size_t(property)].second +=
                std::floor(worth[std::size_t(property)].toDouble() *
                           (row["property"].toDouble() + level * row["propertyUp"].toDouble()));
    }
    return all;
}

const Keeps supportersKeeps = {"supports"};
const Answers supportersAnswers = {{"fmt.helpLine", list},
                                   {"fmt.openHelp", open},
                                   {"fmt.changeHelp", send},
                                   {"fmt.upLevelHelp", raise},
                                   {"swordfight.combat", power}};

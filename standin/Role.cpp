#include <algorithm>

#include "standin/Account.h"
#include "standin/Calendar.h"
#include "standin/Design.h"
#include "standin/Dungeon.h"
#include "standin/Favours.h"
#include "standin/Guild.h"
#include "standin/LineUp.h"
#include "standin/Payments.h"
#include "standin/Recruit.h"
#include "standin/Rivals.h"
#include "standin/Social.h"
#include "standin/Welfare.h"

// The player himself: creating him, login, and how he is doing.
int mostEnergy(Account& account) {
    static constexpr int usual = 60;
    return usual + energyFromFavour(account);
}

bool isHere(Account& account) {
    constexpr long long beat = 300;
    return seconds() - account["seen"].toLong() <= beat;
}

namespace {

constexpr int mostStamina = 150;
constexpr int everyPoint = 360;  // seconds

struct Strength {
    Name points, since;
};
constexpr Strength stamina{"physVal", "physValAt"}, energy{"resisVal", "resisValAt"};

Value fullExp(Account& account) {
    return design("data_level_level").find(account["level"])["exp"];
}

// Stamina and energy come back by themselves, also while nobody plays.
void recover(Account& account) {
    const long long now = seconds();
    for (const auto& [strength, most] : {std::pair(stamina, mostStamina), {energy, mostEnergy(account)}}) {
        Account::Kept since = account[strength.since];
        const long long held = account[strength.points].toLong(), points = (now - since.toLong(now)) / everyPoint;
        if (held < most) account[strength.points] = std::min<long long>(held + points, most);
        since = held < most ? since.toLong(now) + points * everyPoint : now;
    }
}

// When it is full again: the next point, and all of them, in seconds.
Value recovery(Account& account, const Strength& strength, int most) {
    const long long missing = most - account[strength.points].toLong();
    if (missing <= 0) return Value::array({0, 0});
    const long long next = account[strength.since].toLong() + everyPoint - seconds();
    return Value::array({next, next + (missing - 1) * everyPoint});
}

Value role(Account& account) {
    recover(account);
    constexpr Name all[] = {"id",     "name", "resId",   "createTime", "level", "vip",  "attack",   "gold",
                            "silver", "exp",  "physVal", "resisVal",   "cls",   "star", "fashionId"};
    std::vector<Value::Entry> known;
    for (const Name key : all) known.push_back({key.text(), account[key]});
    known.push_back({"propLimitAry", Value::array({mostStamina, mostEnergy(account), fullExp(account)})});
    return Value::object(known);
}

// All servers were merged long ago, and the player is the same on each.
Value servers(Account& account, const Value&, const Value& told) {
    std::vector<Value> played;
    for (const Value& server : account["servers"])
        played.push_back(Value::object({{"idx", server}, {"roleName", account["name"]}}));
    return told.with({{"rtnObj", told["rtnObj"].with({{"serverList", played}})}});
}

void remember(Account& account, const Value& server) {
    std::vector<Value> played{server};
    for (const Value& other : account["servers"])
        if (other.toInt() != server.toInt()) played.push_back(other);
    account["servers"] = played;
}

// From now on the others meet him.
void welcome(Account& account) {
    Account& shared = account.all.shared();
    shared["players"] = shared["players"].with({{account.name, account["level"]}});
}

// Only what was not there at his last login; on his first day he learns enough without any.
std::vector<Value> newsFor(Account& account) {
    if (isFirstDay(account)) return {};
    const Value told = account["newsTold"];
    std::vector<Value> fresh, titles;
    for (const Value& one : news(account)) {
        const std::string title = one["title"].toString();
        const auto isSame = [&](const Value& other) { return other.toString() == title; };
        if (std::ranges::none_of(told, isSame)) fresh.push_back(one);
        titles.push_back(title);
    }
    account["newsTold"] = titles;
    return fresh;
}

// Whoever has no role yet sees the opening and creates one.
Value login(Account& account, const Value& asked, const Value& told) {
    account["lives"] = false;  // somebody plays him from now on
    if (account["name"].isNull()) return told;
    welcome(account);
    remember(account, asked["idx"]);
    settleAll(account);
    const long long since = account["onlineSince"].toLong(), seen = std::max(since, account["seen"].toLong());
    if (since) account["onlineSince"] = since + seconds() - seen;  // the gift is for the time that he plays
    account["seen"] = seconds();
    return told.with({{"1", role(account)}, {"2", newsFor(account)}});
}

Value create(Account& account, const Value& asked) {
    if (!account["name"].isNull()) throw Refused{-2, "there is a role"};
    refuseTaken(account, asked["name"].toString());
    account["name"] = asked["name"];
    account["resId"] = asked["rid"].toInt(2);
    std::vector<Value> heroes;  // the first of them is the player
    for (const Value& hero : account.list(BAG_TYPE::xiake))
        heroes.push_back(hero["resId"].toInt() <= 2 ? hero.with({{"resId", account["resId"]}}) : hero);
    account["bag8"] = heroes;
    welcome(account);
    account["recruitFree3"] = moment() / 1000 + 2 * aDay;  // the first master waits until his third day
    return Value::object({{"0", ""}, {"1", role(account).with({{"account", account.name}})}});
}

// How many things there are enough parts for.
int complete(const Account& account, BAG_TYPE parts) {
    const Value list = account.list(parts);
    return int(std::count_if(list.begin(), list.end(), [](const Value& part) {
        const long long needed = design("data_item_item").find(part["itemId"])["para1"].toLong();
        return needed > 0 && part["itemCnt"].toLong() >= needed;
    }));
}

// Gift packs that he may open on his level. What he carries for the famous lies among them.
int packs(Account& account) {
    const Value list = account.list(BAG_TYPE::lipin);
    return int(std::count_if(list.begin(), list.end(), [&](const Value& thing) {
        const Value row = design("data_item_item").find(thing["itemId"]);
        const bool isForOthers = row["bag"].toInt() == int(BAG_TYPE::lipin);
        return !isForOthers && row["level"].toInt() <= account["level"].toInt();
    }));
}

std::vector<Value::Entry> growthBadges(Account& account) {
    return {{"0", freeRecruits(account)},
            {"10", complete(account, BAG_TYPE::zhuangbei_suipian)},
            {"11", complete(account, BAG_TYPE::canhun)},
            {"12", outdone(account)},
            {"14", complete(account, BAG_TYPE::chongwu_suipian)},
            {"18", complete(account, BAG_TYPE::cheats_suipian)},
            {"19", packs(account)}};
}

Value info(Account& account, const Value&, const Value& told) {
    recover(account);
    const Value values = Value::object({{"name", account["name"]},
                                        {"level", account["level"]},
                                        {"vip", account["vip"]},
                                        {"attack", account["attack"]},
                                        {"gold", account["gold"]},
                                        {"silver", account["silver"]},
                                        {"exp", Value::array({account["exp"], fullExp(account)})},
                                        {"physVal", Value::array({account["physVal"], mostStamina})},
                                        {"resisVal", Value::array({account["resisVal"], mostEnergy(account)})}});
    // Badges stand in a list; a feature keeps its own under their places there.
    std::vector<Value> badges(told["2"].begin(), told["2"].end());
    const Value own = account["badges"]
                          .with(welfareBadges(account))
                          .with(carnivalBadges(account))
                          .with(dungeonBadges(account))
                          .with(growthBadges(account));
    for (const auto& [place, badge] : own.entries())
        if (const std::size_t at = std::size_t(place.toInt()); at < badges.size()) badges[at] = badge;
    return told.with({{"1", values}, {"2", badges}, {"3", int(hasPaid(account))}});
}

Value values(Account& account) {
    recover(account);
    int fighting = 0;
    for (const Value& hero : account.list(BAG_TYPE::xiake)) fighting += hero["pos"].toInt() > 0;
    return Value::object({{"0", ""},
                          {"1", Value::object({{"fmtCnt", Value::array({fighting, openPlaces(account)})},
                                               {"gold", account["gold"]},
                                               {"silver", account["silver"]},
                                               {"soul", account["soul"]},
                                               {"hunYuVal", account["hunYuVal"]},
                                               {"petSoul", account["petSoul"]},
                                               {"physVal", account["physVal"]},
                                               {"physValLimit", mostStamina},
                                               {"physValTime", recovery(account, stamina, mostStamina)},
                                               {"resisVal", account["resisVal"]},
                                               {"resisValLimit", mostEnergy(account)},
                                               {"resisValTime", recovery(account, energy, mostEnergy(account))}})}});
}

Value heart(Account& account, const Value&, const Value& told) {
    recover(account);
    return told.with(
        {{"3", Value::array({account["physVal"], account["resisVal"]})},
         {"4", told["4"].with(account["newLetters"].entries())},
         {"5", told["5"].with({{"friend", friendsWaiting(account)}, {"applyNum", applicantsWaiting(account)}})}});
}

Value guide(Account& account) {
    return Value::object({{"0", ""}, {"1", account["guide"].toLong()}});
}

Value keepGuide(Account& account, const Value& asked) {
    account["guide"] = asked["guide"];
    return Value::object({{"0", ""}});
}

}  // namespace

const Keeps roleKeeps = {"newsTold", "createTime", "servers",   "new",        "lives",  "away",
                         "seen",     "guide",      "physValAt", "resisValAt", "players"};
const Answers roleAnswers = {{"login.login", servers}, {"login.list", servers},  {"usr.login", login},
                             {"usr.reg", create},      {"usr.playerInfo", info}, {"card.uinfo", values},
                             {"usr.heart", heart},     {"help.getGuide", guide}, {"help.setGuide", keepGuide}};

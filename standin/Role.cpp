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

// The player's account: creating it, login, and the values that all screens show.
int maxEnergy(Account& account) {
    static constexpr int usual = 60;
    return usual + energyBonusFromFavour(account);
}

bool isOnline(Account& account) {
    constexpr long long beat = 300;
    return nowSeconds() - account["seen"].toLong() <= beat;
}

namespace {

constexpr int mostStamina = 150;
// In seconds, for one point of stamina or energy.
constexpr int everyPoint = 360;

// A value that recovers over time.
struct Strength {
    StoredName points, since;
};
constexpr Strength stamina{"physVal", "physValAt"}, energy{"resisVal", "resisValAt"};

Json fullExp(Account& account) {
    return designTable("data_level_level").find(account["level"])["exp"];
}

// Adds the stamina and energy that have come back since the last call.
void recover(Account& account) {
    const long long now = nowSeconds();
    for (const auto& [strength, most] : {std::pair(stamina, mostStamina), {energy, maxEnergy(account)}}) {
        Account::StoredValue since = account[strength.since];
        const long long held = account[strength.points].toLong(), points = (now - since.toLong(now)) / everyPoint;
        if (held < most) account[strength.points] = std::min<long long>(held + points, most);
        since = held < most ? since.toLong(now) + points * everyPoint : now;
    }
}

// The seconds until the next point, and until all points are back.
Json recovery(Account& account, const Strength& strength, int most) {
    const long long missing = most - account[strength.points].toLong();
    if (missing <= 0) return Json::array({0, 0});
    const long long next = account[strength.since].toLong() + everyPoint - nowSeconds();
    return Json::array({next, next + (missing - 1) * everyPoint});
}

Json role(Account& account) {
    recover(account);
    constexpr StoredName all[] = {"id",     "name", "resId",   "createTime", "level", "vip",  "attack",   "gold",
                                  "silver", "exp",  "physVal", "resisVal",   "cls",   "star", "fashionId"};
    std::vector<Json::Entry> known;
    for (const StoredName key : all) known.push_back({key.text(), account[key]});
    known.push_back({"propLimitAry", Json::array({mostStamina, maxEnergy(account), fullExp(account)})});
    return Json::object(known);
}

// All servers share the same accounts.
Json servers(Account& account, const Json&, const Json& told) {
    std::vector<Json> played;
    for (const Json& server : account["servers"])
        played.push_back(Json::object({{"idx", server}, {"roleName", account["name"]}}));
    return told.with({{"rtnObj", told["rtnObj"].with({{"serverList", played}})}});
}

void remember(Account& account, const Json& server) {
    std::vector<Json> played{server};
    for (const Json& other : account["servers"])
        if (other.toInt() != server.toInt()) played.push_back(other);
    account["servers"] = played;
}

// Lets other players meet this account.
void welcome(Account& account) {
    Account& shared = account.accounts.shared();
    shared["players"] = shared["players"].with({{account.name, account["level"]}});
}

// The news that the player has not seen at the last login. There are none on the first day, because the player learns
// enough without them.
std::vector<Json> newsFor(Account& account) {
    if (isFirstDay(account)) return {};
    const Json told = account["newsTold"];
    std::vector<Json> fresh, titles;
    for (const Json& one : runningActivityNews(account)) {
        const std::string title = one["title"].toString();
        const auto isSame = [&](const Json& other) { return other.toString() == title; };
        if (std::ranges::none_of(told, isSame)) fresh.push_back(one);
        titles.push_back(title);
    }
    account["newsTold"] = titles;
    return fresh;
}

// Without a role, the client shows the opening and then creates one.
Json login(Account& account, const Json& asked, const Json& told) {
    account["lives"] = false;  // A player uses this account from now on.
    if (account["name"].isNull()) return told;
    welcome(account);
    remember(account, asked["idx"]);
    deliverOpenOrders(account);
    const long long since = account["onlineSince"].toLong(), seen = std::max(since, account["seen"].toLong());
    if (since) account["onlineSince"] = since + nowSeconds() - seen;  // Only time online counts for the gift.
    account["seen"] = nowSeconds();
    return told.with({{"1", role(account)}, {"2", newsFor(account)}});
}

Json create(Account& account, const Json& asked) {
    if (!account["name"].isNull()) throw RequestRefused{-2, "there is a role"};
    requireFreeName(account, asked["name"].toString());
    account["name"] = asked["name"];
    account["resId"] = asked["rid"].toInt(2);
    std::vector<Json> heroes;  // The first hero is the player's own figure.
    for (const Json& hero : account.itemsIn(BagKind::Hero))
        heroes.push_back(hero["resId"].toInt() <= 2 ? hero.with({{"resId", account["resId"]}}) : hero);
    account["bag8"] = heroes;
    welcome(account);
    account["recruitFree3"] = nowMs() / 1000 + 2 * secondsPerDay;  // The first free master comes on the third day.
    return Json::object({{"0", ""}, {"1", role(account).with({{"account", account.name}})}});
}

// The number of items for which there are enough fragments.
int complete(const Account& account, BagKind parts) {
    const Json list = account.itemsIn(parts);
    return int(std::count_if(list.begin(), list.end(), [](const Json& part) {
        const long long needed = designTable("data_item_item").find(part["itemId"])["para1"].toLong();
        return needed > 0 && part["itemCnt"].toLong() >= needed;
    }));
}

// The number of gift packs that can be opened at the player's level. The same bag also holds gifts for heroes, which do
// not count.
int packs(Account& account) {
    const Json list = account.itemsIn(BagKind::Gift);
    return int(std::count_if(list.begin(), list.end(), [&](const Json& thing) {
        const Json row = designTable("data_item_item").find(thing["itemId"]);
        const bool isForOthers = row["bag"].toInt() == int(BagKind::Gift);
        return !isForOthers && row["level"].toInt() <= account["level"].toInt();
    }));
}

std::vector<Json::Entry> growthBadges(Account& account) {
    return {{"0", freeRecruitCount(account)},
            {"10", complete(account, BagKind::EquipmentFragment)},
            {"11", complete(account, BagKind::Soul)},
            {"12", replaceableItemCount(account)},
            {"14", complete(account, BagKind::PetFragment)},
            {"18", complete(account, BagKind::ManualFragment)},
            {"19", packs(account)}};
}

Json info(Account& account, const Json&, const Json& told) {
    recover(account);
    const Json values = Json::object({{"name", account["name"]},
                                      {"level", account["level"]},
                                      {"vip", account["vip"]},
                                      {"attack", account["attack"]},
                                      {"gold", account["gold"]},
                                      {"silver", account["silver"]},
                                      {"exp", Json::array({account["exp"], fullExp(account)})},
                                      {"physVal", Json::array({account["physVal"], mostStamina})},
                                      {"resisVal", Json::array({account["resisVal"], maxEnergy(account)})}});
    // Badges form a list. Features store theirs by the index in it.
    std::vector<Json> badges(told["2"].begin(), told["2"].end());
    const Json own = account["badges"]
                         .with(welfareBadges(account))
                         .with(carnivalBadges(account))
                         .with(dungeonBadges(account))
                         .with(growthBadges(account));
    for (const auto& [place, badge] : own.entries())
        if (const std::size_t at = std::size_t(place.toInt()); at < badges.size()) badges[at] = badge;
    return told.with({{"1", values}, {"2", badges}, {"3", int(hasEverPaid(account))}});
}

Json values(Account& account) {
    recover(account);
    int fighting = 0;
    for (const Json& hero : account.itemsIn(BagKind::Hero)) fighting += hero["pos"].toInt() > 0;
    return Json::object({{"0", ""},
                         {"1", Json::object({{"fmtCnt", Json::array({fighting, openLineUpSlots(account)})},
                                             {"gold", account["gold"]},
                                             {"silver", account["silver"]},
                                             {"soul", account["soul"]},
                                             {"hunYuVal", account["hunYuVal"]},
                                             {"petSoul", account["petSoul"]},
                                             {"physVal", account["physVal"]},
                                             {"physValLimit", mostStamina},
                                             {"physValTime", recovery(account, stamina, mostStamina)},
                                             {"resisVal", account["resisVal"]},
                                             {"resisValLimit", maxEnergy(account)},
                                             {"resisValTime", recovery(account, energy, maxEnergy(account))}})}});
}

Json heart(Account& account, const Json&, const Json& told) {
    recover(account);
    return told.with({{"3", Json::array({account["physVal"], account["resisVal"]})},
                      {"4", told["4"].with(account["newLetters"].entries())},
                      {"5", told["5"].with({{"friend", waitingSocialCount(account)},
                                            {"applyNum", waitingApplicantCount(account)}})}});
}

Json guide(Account& account) {
    return Json::object({{"0", ""}, {"1", account["guide"].toLong()}});
}

Json keepGuide(Account& account, const Json& asked) {
    account["guide"] = asked["guide"];
    return Json::object({{"0", ""}});
}

}  // namespace

const StoredNamesRegistration roleKeeps = {"newsTold", "createTime", "servers",   "new",        "lives",  "away",
                                           "seen",     "guide",      "physValAt", "resisValAt", "players"};
const HandlerRegistration roleAnswers = {
    {"login.login", servers}, {"login.list", servers},  {"usr.login", login},
    {"usr.reg", create},      {"usr.playerInfo", info}, {"card.uinfo", values},
    {"usr.heart", heart},     {"help.getGuide", guide}, {"help.setGuide", keepGuide}};

/*
 * Creates the player's role, logs it in and answers requests for the values and badges on the
 * screens. Several handlers take a prepared fileReply and replace only the parts that depend on
 * the account. Stamina and energy are stored with a time and brought up to date by
 * recoverStrength, which has to run before they are reported. Login also updates when the account
 * was last seen, its servers and its entry in the shared list of players.
 */
#include <algorithm>

#include "standin/Account.h"
#include "standin/Calendar.h"
#include "standin/Carnival.h"
#include "standin/DesignTables.h"
#include "standin/Dungeon.h"
#include "standin/Favours.h"
#include "standin/Gifts.h"
#include "standin/Guild.h"
#include "standin/LineUp.h"
#include "standin/Opponents.h"
#include "standin/Payments.h"
#include "standin/PlayedDays.h"
#include "standin/Recruit.h"
#include "standin/RewardCentre.h"
#include "standin/Social.h"
#include "standin/Tasks.h"

// The player's account: creating it, login, and the values that all screens show.

int maxEnergy(const Account& account) {
    static constexpr int usual = 60;
    return usual + energyBonusFromFavour(account);
}

// Somebody counts as online up to and including 300 seconds after the stored time "seen".
bool isOnline(const Account& account) {
    constexpr long long heartbeatSeconds = 300;
    return nowSeconds() - account["seen"].toLong() <= heartbeatSeconds;
}

namespace {

// Recovery stops at this number, but recoverStrength leaves a higher one as it is.
constexpr int maxStamina = 150;
// In seconds, for one point of stamina or energy.
constexpr int secondsPerPoint = 360;

// A value that recovers over time.
struct RecoveringValue {
    // The time under sinceKey is the moment from which the next point is counted, not the moment
    // when points were last spent.
    StoredName pointsKey, sinceKey;
};
constexpr RecoveringValue stamina{"physVal", "physValAt"}, energy{"resisVal", "resisValAt"};

Json neededExperience(const Account& account) {
    return designTable("data_level_level").find(account["level"])["exp"];
}

// Adds the stamina and energy that have come back since the last call.
void recoverStrength(Account& account) {
    const long long now = nowSeconds();
    for (const auto& [strength, most] : {std::pair(stamina, maxStamina), {energy, maxEnergy(account)}}) {
        // A value without a stored time starts counting now and gains nothing at the first call.
        Account::StoredValue since = account[strength.sinceKey];
        // The number held is read before anything is written, so both decisions below go by the
        // old one.
        const long long held = account[strength.pointsKey].toLong(),
                        points = (now - since.toLong(now)) / secondsPerPoint;
        if (held < most) account[strength.pointsKey] = std::min<long long>(held + points, most);
        // Only whole points move the time forward, so a started one is not lost: with the time at
        // 1000 and now at 1800, two points come back and it becomes 1720, which leaves 80 seconds
        // counted. At the maximum it follows the clock, so that a full value saves up nothing for
        // after the next spending.
        since = held < most ? since.toLong(now) + points * secondsPerPoint : now;
    }
}

// The seconds until the next point, and until all points are back.
Json recoveryTimes(const Account& account, const RecoveringValue& strength, int most) {
    const long long missing = most - account[strength.pointsKey].toLong();
    if (missing <= 0) return Json::array({0, 0});
    // This relies on recoverStrength having run just before, as an older time could make the
    // result negative. With 3 points missing and 100 seconds passed, the next point comes in 260
    // seconds and the last in 260 + 2 * 360 = 980.
    const long long next = account[strength.sinceKey].toLong() + secondsPerPoint - nowSeconds();
    return Json::array({next, next + (missing - 1) * secondsPerPoint});
}

Json roleFields(Account& account) {
    recoverStrength(account);
    constexpr StoredName all[] = {"id",     "name", "resId",   "createTime", "level", "vip",  "attack",   "gold",
                                  "silver", "exp",  "physVal", "resisVal",   "cls",   "star", "fashionId"};
    std::vector<Json::Entry> known;
    for (const StoredName key : all) known.push_back({key.text(), account[key]});
    // These limits are told apart by their place alone: stamina, energy, experience.
    known.push_back({"propLimitAry", Json::array({maxStamina, maxEnergy(account), neededExperience(account)})});
    return Json::object(known);
}

// All servers share the same accounts.
Json serversReply(const Account& account, const Json&, const Json& fileReply) {
    // Each server number is listed with the same role name. The other fields of the reply and of
    // its rtnObj stay as prepared.
    std::vector<Json> played;
    for (const Json& server : account["servers"])
        played.push_back(Json::object({{"idx", server}, {"roleName", account["name"]}}));
    return fileReply.with({{"rtnObj", fileReply["rtnObj"].with({{"serverList", played}})}});
}

// Puts the server in front and drops its older entry: adding 3 to [1, 2, 3] gives [3, 1, 2].
void addPlayedServer(Account& account, const Json& server) {
    std::vector<Json> played{server};
    for (const Json& other : account["servers"])
        if (other.toInt() != server.toInt()) played.push_back(other);
    account["servers"] = played;
}

// Lets other players meet this account.
void addToPlayers(Account& account) {
    // The key is the account name, not the role name. The level is written here at login and at
    // role creation, so it can be older than the one in the account.
    Account& shared = account.accounts().shared();
    shared["players"] = shared["players"].with({{account.name, account["level"]}});
}

// The news that the player has not seen at the last login. There are none on the first day, because the player learns
// enough without them.
std::vector<Json> unseenNews(Account& account) {
    // As this returns before newsTold is written, news of the first day still count as unseen at a
    // later login.
    if (isFirstDay(account)) return {};
    const Json seenTitles = account["newsTold"];
    std::vector<Json> fresh, titles;
    for (const Json& one : runningActivityNews(account)) {
        const std::string title = one["title"].toString();
        const auto isSame = [&](const Json& other) { return other.toString() == title; };
        if (std::ranges::none_of(seenTitles, isSame)) fresh.push_back(one);
        titles.push_back(title);
    }
    // The running titles replace the old list, so it does not grow. News that end and come back
    // are told again if a login fell in between.
    account["newsTold"] = titles;
    return fresh;
}

// Without a role, the client shows the opening and then creates one.
Json handleLogin(Account& account, const Json& parameters, const Json& fileReply) {
    account["lives"] = false;  // A player uses this account from now on.
    // An account without a role does not get into the list of players, and the client receives the
    // prepared reply unchanged.
    if (account["name"].isNull()) return fileReply;
    addToPlayers(account);
    addPlayedServer(account, parameters["idx"]);
    deliverOpenOrders(account);
    // The time away is skipped by moving the start: with onlineSince at 1000, seen at 1600 and now
    // at 5000, the start becomes 4400, which keeps the 600 seconds played. Taking the later of
    // both times makes a "seen" from before the start count as no time instead of a negative one.
    const long long since = account["onlineSince"].toLong(), seen = std::max(since, account["seen"].toLong());
    if (since) account["onlineSince"] = since + nowSeconds() - seen;  // Only time online counts for the gift.
    // This may change only now, because the calculation above needs the time of the last visit.
    account["seen"] = nowSeconds();
    return fileReply.with({{"1", roleFields(account)}, {"2", unseenNews(account)}});
}

Json createRole(Account& account, const Json& parameters) {
    if (!account["name"].isNull()) throw RequestRefused{ErrorCode::InvalidParameters, "the account already has a role"};
    // Both checks come before the first value is stored, so a refused request leaves no half-made
    // role.
    requireFreeName(account, parameters["name"].toString());
    account["name"] = parameters["name"];
    account["resId"] = parameters["rid"].toInt(2);
    std::vector<Json> heroes;  // The first hero is the player's own figure.
    // The list is written back as a whole, so heroes that do not change have to be copied too.
    for (const Json& hero : account.itemsIn(BagKind::Hero))
        heroes.push_back(isOwnFigure(hero) ? hero.with({{"resId", account["resId"]}}) : hero);
    account["bag8"] = heroes;
    addToPlayers(account);
    account["recruitFree3"] = nowSeconds() + 2 * secondsPerDay;  // The first free master comes on the third day.
    return Json::object({{"0", ""}, {"1", roleFields(account).with({{"account", account.name}})}});
}

// The number of items for which there are enough fragments.
int completeFragmentCount(const Account& account, BagKind parts) {
    // Each entry of the bag counts at most once: 90 parts of which 30 are needed add 1, not 3.
    // Entries with a need of 0 are left out, as otherwise any amount would be enough for them.
    const Json list = account.itemsIn(parts);
    return int(std::count_if(list.begin(), list.end(), [](const Json& part) {
        const long long needed = designTable("data_item_item").find(part["itemId"])["para1"].toLong();
        return needed > 0 && part["itemCnt"].toLong() >= needed;
    }));
}

// The number of gift packs that can be opened at the player's level. The same bag also holds gifts for heroes, which do
// not count.
int openablePackCount(const Account& account) {
    const Json list = account.itemsIn(BagKind::Gift);
    return int(std::count_if(list.begin(), list.end(), [&](const Json& item) {
        const Json row = designTable("data_item_item").find(item["itemId"]);
        const bool isForOthers = row["bag"].toInt() == int(BagKind::Gift);
        // At level 20, a pack for level 20 counts and one for level 21 does not.
        return !isForOthers && row["level"].toInt() <= account["level"].toInt();
    }));
}

// The keys are places in the badge list, written as text. playerInfoReply turns them into numbers.
std::vector<Json::Entry> growthBadges(Account& account) {
    return {{"0", freeRecruitCount(account)},
            {"10", completeFragmentCount(account, BagKind::EquipmentFragment)},
            {"11", completeFragmentCount(account, BagKind::Soul)},
            {"12", replaceableItemCount(account)},
            {"14", completeFragmentCount(account, BagKind::PetFragment)},
            {"18", completeFragmentCount(account, BagKind::ManualFragment)},
            {"19", openablePackCount(account)}};
}

Json playerInfoReply(Account& account, const Json&, const Json& fileReply) {
    recoverStrength(account);
    const Json values = Json::object({{"name", account["name"]},
                                      {"level", account["level"]},
                                      {"vip", account["vip"]},
                                      {"attack", account["attack"]},
                                      {"gold", account["gold"]},
                                      {"silver", account["silver"]},
                                      {"exp", Json::array({account["exp"], neededExperience(account)})},
                                      {"physVal", Json::array({account["physVal"], maxStamina})},
                                      {"resisVal", Json::array({account["resisVal"], maxEnergy(account)})}});
    // Badges form a list. Features store theirs by the index in it.
    std::vector<Json> badges(fileReply["2"].begin(), fileReply["2"].end());
    // A later group replaces an earlier one at the same place, so the order of these calls matters
    // as soon as two of them use one index.
    const Json own = account["badges"]
                         .with(giftBadges(account))
                         .with({{"6", rewardCentreBadge(account)}, {"7", waitingTaskRewardCount(account)}})
                         .with(carnivalBadges(account))
                         .with(dungeonBadges(account))
                         .with(growthBadges(account));
    // The prepared list sets the length: with 19 entries, place 18 is filled and place 19 is
    // ignored. Places that no group names keep their prepared badge.
    for (const auto& [place, badge] : own.entries())
        if (const std::size_t at = std::size_t(place.toInt()); at < badges.size()) badges[at] = badge;
    return fileReply.with({{"1", values}, {"2", badges}, {"3", int(hasEverPaid(account))}});
}

Json playerValuesReply(Account& account) {
    // The stored times must be up to date before recoveryTimes counts from them below.
    recoverStrength(account);
    int fighting = 0;
    // A position above 0 means that the hero stands in the line-up. The count is sent next to the
    // number of open slots.
    for (const Json& hero : account.itemsIn(BagKind::Hero)) fighting += hero["pos"].toInt() > 0;
    return Json::object({{"0", ""},
                         {"1", Json::object({{"fmtCnt", Json::array({fighting, openLineUpSlots(account)})},
                                             {"gold", account["gold"]},
                                             {"silver", account["silver"]},
                                             {"soul", account["soul"]},
                                             {"hunYuVal", account["hunYuVal"]},
                                             {"petSoul", account["petSoul"]},
                                             {"physVal", account["physVal"]},
                                             {"physValLimit", maxStamina},
                                             {"physValTime", recoveryTimes(account, stamina, maxStamina)},
                                             {"resisVal", account["resisVal"]},
                                             {"resisValLimit", maxEnergy(account)},
                                             {"resisValTime", recoveryTimes(account, energy, maxEnergy(account))}})}});
}

Json heartbeatReply(Account& account, const Json&, const Json& fileReply) {
    recoverStrength(account);
    // The entries of newLetters are laid over part 4, and in part 5 only the two named counts
    // change. Whatever else these parts hold stays as prepared.
    return fileReply.with({{"3", Json::array({account["physVal"], account["resisVal"]})},
                           {"4", fileReply["4"].with(account["newLetters"].entries())},
                           {"5", fileReply["5"].with({{"friend", waitingSocialCount(account)},
                                                      {"applyNum", waitingApplicantCount(account)}})}});
}

Json guideReply(const Account& account) {
    return Json::object({{"0", ""}, {"1", account["guide"].toLong()}});
}

Json saveGuide(Account& account, const Json& parameters) {
    // The value is kept as the client sent it; guideReply makes a number of it when asked.
    account["guide"] = parameters["guide"];
    return Json::object({{"0", ""}});
}

}  // namespace

const StoredNamesRegistration roleStoredNames = {"newsTold", "createTime", "servers",   "new",        "lives",  "away",
                                                 "seen",     "guide",      "physValAt", "resisValAt", "players"};
// Handlers take the account, the parameters and the prepared reply in this order and may leave out
// the last ones. That is why those that need only the reply have an unnamed parameter before it.
const HandlerRegistration roleHandlers = {
    {"login.login", serversReply}, {"login.list", serversReply},        {"usr.login", handleLogin},
    {"usr.reg", createRole},       {"usr.playerInfo", playerInfoReply}, {"card.uinfo", playerValuesReply},
    {"usr.heart", heartbeatReply}, {"help.getGuide", guideReply},       {"help.setGuide", saveGuide}};

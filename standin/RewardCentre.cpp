/*
 * Holds rewards for a player until they are claimed or expire. They are kept in the account's
 * "setAside", the newest first; other code adds to it through `addToRewardCentre` or
 * `addOrSetAside`, and two requests list and take them. Expired rewards are dropped when the list
 * or the badge is asked for, so both count the same ones.
 */
#include "standin/RewardCentre.h"

#include <fmt/chrono.h>

#include "standin/DesignTables.h"
#include "standin/PlayedDays.h"
#include "standin/Rewards.h"

namespace {

std::vector<Json::Entry> dateFields() {
    return {{"day", currentDay()}, {"time", fmt::format("{:%m-%d %H:%M}", fmt::localtime(std::time_t(nowSeconds())))}};
}

// Removes rewards after fourteen days on which the player was online, as the page announces. Rewards without a date
// come from the initial account and get today's.
void removeExpiredRewards(Account& account) {
    constexpr long long waits = 14;
    // Today has to be counted before the ages are compared below.
    countTodayAsPlayed(account);
    std::vector<Json> left;
    // A reward dated day 100 is counted from day 101, so it stays through 13 played days and goes
    // on the fourteenth.
    for (const Json& one : account["setAside"])
        if (one["day"].isNull())
            left.push_back(one.with(dateFields()));
        else if (account.deedCount("login", one["day"].toLong() + 1) < waits)
            left.push_back(one);
    // The list is written only if something changed, which the texts of both versions show.
    if (Json(left).toJson() != account["setAside"].toJson()) account["setAside"] = left;
}

Json listRewardCentre(Account& account) {
    removeExpiredRewards(account);
    std::vector<Json> items;
    for (const Json& one : account["setAside"])
        for (const Json& item : one["item"]) items.push_back(item);
    return Json::object({{"0", ""}, {"1", account["setAside"]}, {"2", !account.fullBagsForAny(items).empty()}});
}
Json takeFromRewardCentre(Account& account, const Json& parameters) {
    const bool all = parameters["t"].toInt() == 2;
    std::vector<Json> left, taken;
    for (const Json& one : account["setAside"]) {
        // With "t" = 2 everything is taken, otherwise only the reward whose _id matches.
        if (!all && one["_id"].toString() != parameters["objId"].toString())
            left.push_back(one);
        else
            for (const Json& item : one["item"]) taken.push_back(item);
    }
    if (taken.empty()) throw RequestRefused{"该奖励已领取"};
    // The rewards leave the list only after they are given, so an exception in `addRewards` loses
    // none.
    account.addRewards(taken);
    account["setAside"] = left;
    return Json::object(
        {{"0", ""}, {"1", Json::object({{"silver", account["silver"]}, {"gold", account["gold"]}})}, {"2", taken}});
}

}  // namespace

void addToRewardCentre(Account& account, int reason, const std::vector<Json>& items,
                       const std::vector<Json>& textValues) {
    // The counter does not go back when rewards are taken, so no _id comes twice: gift4 follows
    // gift3 even if the list is empty by then.
    const long long number = account["setAsideSoFar"].toLong() + 1;
    account["setAsideSoFar"] = number;
    std::vector<Json> all = {
        Json::object(
            {{"_id", fmt::format("gift{}", number)}, {"type", reason}, {"otherData", textValues}, {"item", items}})
            .with(dateFields())};  // the newest first
    for (const Json& older : account["setAside"]) all.push_back(older);
    account["setAside"] = all;
}

int unclaimedGiftReason(HubPageId activity) {
    constexpr int anyTask = 33;
    const Json tab = designTable("data_jingcaihuodong_jingcaihuodong").firstWhere([=](const Json& row) {
        return row["huodong"].toInt() == int(activity);
    });
    // The two tables are joined by name; 33 is the fallback for a missing type.
    const Json reason = designTable("data_lingjiang_lingjiang").firstWhere([&](const Json& row) {
        return row["name"].toString() == tab["name"].toString();
    });
    return reason["type"].toInt(anyTask);
}

void addOrSetAside(Account& account, const Json& rewards) {
    constexpr int reason = 29;
    std::vector<Json> left;
    // Each reward is checked after the earlier ones were given, so one call may give some and set
    // others aside.
    for (const Json& one : rewards) account.fullBagsFor(one).empty() ? account.addRewards(one) : left.push_back(one);
    if (!left.empty()) addToRewardCentre(account, reason, rewardCentreItems(left));
}

Json rewardCentreBadge(Account& account) {
    removeExpiredRewards(account);
    const int waiting = int(account["setAside"].listSize());
    return Json::array({int(waiting > 0), waiting});
}

const StoredNamesRegistration rewardCentreStoredNames = {"setAside", "setAsideSoFar"};
const HandlerRegistration rewardCentreHandlers = {{"gift.cList", listRewardCentre},
                                                  {"gift.cGet", takeFromRewardCentre}};

#include <fmt/chrono.h>

#include <algorithm>

#include "standin/DesignTables.h"
#include "standin/Welfare.h"

// Gifts for signing in, for the first days on a server, for levels and for time online, and the reward centre. Each can
// be taken once.
namespace {

constexpr const char *signInTable = "data_qiandao_qiandao", *firstDaysTable = "data_qitianle_kaifulibao",
                     *levelGiftTable = "data_dengji_dengji", *onlineGiftTable = "data_zaixian_zaixian";

Json moneyReply(const Account& account) {
    return Json::object({{"silver", account["silver"]}, {"gold", account["gold"]}});
}

Json giveAndReply(Account& account, const Json& items, const std::function<void()>& taken) {
    account.addRewards(items);
    taken();
    return Json::object({{"0", ""}, {"1", moneyReply(account)}});
}

bool hasSignedInToday(const Account& account) {
    return account["signedDay"].toLong() == currentDay();
}
// After the last day, the gifts for signing in begin again.
int signingDay(const Account& account) {
    const int signedSoFar = account["signedIn"].toInt(), days = int(designTable(signInTable).rows().size());
    return hasSignedInToday(account) ? (signedSoFar - 1) % days + 1 : signedSoFar % days + 1;
}

Json signInReply(const Account& account) {
    std::vector<Json> gifts;
    for (const Json& row : designTable(signInTable).rows())
        gifts.push_back(Json::object({{"id", row["id"]}, {"item", rewardCentreItemsFrom(row)}}));
    const std::vector<Json> full = account.fullBagsFor(gifts[std::size_t(signingDay(account)) - 1]["item"]);
    return Json::object({{"0", ""},
                         {"1", signingDay(account)},
                         {"2", !full.empty()},
                         {"3", hasSignedInToday(account)},
                         {"4", gifts},
                         {"5", full}});
}

Json signIn(Account& account, const Json& parameters) {
    if (hasSignedInToday(account) || parameters["day"].toInt() != signingDay(account))
        throw RequestRefused{"今日已签到"};
    return giveAndReply(account, rewardCentreItemsFrom(designTable(signInTable).find(parameters["day"])), [&] {
        account["signedIn"] += 1;
        account["signedDay"] = currentDay();
    });
}

// Gifts that become available one after the other: the column says from which day or level on.
struct GiftSeries {
    const char *table, *goalColumn;
    StoredName takenKey;
};
constexpr GiftSeries dayGiftSeries{firstDaysTable, "id", "dayGiftsTaken"},
    levelGiftSeries{levelGiftTable, "level", "levelGiftsTaken"};

// Returns [whether gifts are left, how many can be taken].
Json giftBadge(const Account& account, const GiftSeries& steps, int now) {
    int left = 0, waiting = 0;
    for (const Json& row : designTable(steps.table).rows())
        if (!isAmong(account[steps.takenKey], row[steps.goalColumn])) {
            ++left;
            waiting += row[steps.goalColumn].toInt() <= now;
        }
    return Json::array({int(left > 0), waiting});
}

std::vector<Json> giftRecords(const GiftSeries& steps, const char* key) {
    std::vector<Json> gifts;
    for (const Json& row : designTable(steps.table).rows())
        gifts.push_back(
            Json::object({{"id", row["id"]}, {key, row[steps.goalColumn]}, {"item", rewardCentreItemsFrom(row)}}));
    return gifts;
}

Json takeGift(Account& account, const GiftSeries& steps, const Json& step, int now) {
    const Json row = designTable(steps.table).firstWhere([&](const Json& one) {
        return one[steps.goalColumn].toInt() == step.toInt();
    });
    if (row.isNull() || step.toInt() > now) throw RequestRefused{"尚不能领取"};
    if (isAmong(account[steps.takenKey], step)) throw RequestRefused{"已经领取过了"};
    return giveAndReply(account, rewardCentreItemsFrom(row), [&] { account[steps.takenKey].append(step.toInt()); });
}

Json dayGiftsReply(Account& account) {
    return Json::object({{"0", ""},
                         {"1", countTodayAsPlayed(account)},
                         {"2", account[dayGiftSeries.takenKey]},
                         {"3", giftRecords(dayGiftSeries, "day")}});
}
Json takeDayGift(Account& account, const Json& parameters) {
    return takeGift(account, dayGiftSeries, parameters["day"], countTodayAsPlayed(account));
}

Json levelGiftsReply(const Account& account) {
    std::vector<Json> waiting;
    for (const Json& row : designTable(levelGiftTable).rows())
        if (row["level"].toInt() <= account["level"].toInt() &&
            !isAmong(account[levelGiftSeries.takenKey], row["level"]))
            for (const Json& item : rewardCentreItemsFrom(row)) waiting.push_back(item);
    const std::vector<Json> full = account.fullBagsForAny(waiting);
    return Json::object({{"0", ""},
                         {"1", account[levelGiftSeries.takenKey]},
                         {"2", !full.empty()},
                         {"3", giftRecords(levelGiftSeries, "level")},
                         {"4", full}});
}
Json takeLevelGift(Account& account, const Json& parameters) {
    return takeGift(account, levelGiftSeries, parameters["lv"], account["level"].toInt());
}

// The next gift for time online.
Json nextOnlineGift(const Account& account) {
    return designTable(onlineGiftTable).find(account["onlineGiftsTaken"].toInt() + 1);
}
long long secondsUntilOnlineGift(Account& account) {
    if (account["onlineSince"].isNull()) account["onlineSince"] = nowSeconds();
    const long long played = nowSeconds() - account["onlineSince"].toLong();
    return std::max(0ll, nextOnlineGift(account)["time"].toLong() * 60 - played);
}

Json onlineGiftReply(Account& account) {
    const std::vector<Json> full = account.fullBagsFor(rewardCentreItemsFrom(nextOnlineGift(account)));
    return Json::object({{"0", ""},
                         {"2", !full.empty()},
                         {"3", secondsUntilOnlineGift(account)},
                         {"4", !nextOnlineGift(account).isNull()},
                         {"5", rewardCentreItemsFrom(nextOnlineGift(account))},
                         {"6", full}});
}
Json takeOnlineGift(Account& account) {
    if (nextOnlineGift(account).isNull() || secondsUntilOnlineGift(account) > 0) throw RequestRefused{"时辰未到"};
    const Json reply = giveAndReply(account, rewardCentreItemsFrom(nextOnlineGift(account)), [&] {
        account["onlineGiftsTaken"] += 1;
        account["onlineSince"] = nowSeconds();
    });
    return reply.with({{"2", !nextOnlineGift(account).isNull()}, {"3", secondsUntilOnlineGift(account)}});
}

std::vector<Json::Entry> dateFields() {
    return {{"day", currentDay()}, {"time", fmt::format("{:%m-%d %H:%M}", fmt::localtime(std::time_t(nowSeconds())))}};
}

// Removes rewards after fourteen days on which the player was online, as the page announces. Rewards without a date
// come from the initial account and get today's.
void removeExpiredRewards(Account& account) {
    constexpr long long waits = 14;
    countTodayAsPlayed(account);
    std::vector<Json> left;
    for (const Json& one : account["setAside"])
        if (one["day"].isNull())
            left.push_back(one.with(dateFields()));
        else if (account.deedCount("login", one["day"].toLong() + 1) < waits)
            left.push_back(one);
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
        if (!all && one["_id"].toString() != parameters["objId"].toString())
            left.push_back(one);
        else
            for (const Json& item : one["item"]) taken.push_back(item);
    }
    if (taken.empty()) throw RequestRefused{"该奖励已领取"};
    return giveAndReply(account, taken, [&] { account["setAside"] = left; }).with({{"2", taken}});
}

}  // namespace

int countTodayAsPlayed(Account& account) {
    if (account["playedDay"].toLong() != currentDay()) {
        account["daysPlayed"] += 1;
        account.recordDeed("login", 1);
    }
    account["playedDay"] = currentDay();
    return account["daysPlayed"].toInt();
}

bool isFirstDay(Account& account) {
    return account["new"].toBool() && countTodayAsPlayed(account) == 1;
}

long long firstPlayedDay(const Account& account) {
    const auto logins = account["deeds"]["login"].entries();
    return logins.empty() ? currentDay() : logins.front().key.toLong();
}

std::vector<Json> rewardCentreItems(const Json& rewards) {
    std::vector<Json> items;
    for (const Json& one : rewards)
        items.push_back(Json::object({{"id", one["id"]}, {"type", rewardKind(one)}, {"num", rewardCount(one)}}));
    return items;
}

std::vector<Json> rewardCentreItemsFrom(const Json& row, const ItemStackColumns& columns) {
    std::vector<Json> items;
    for (std::ptrdiff_t i = 0; i < std::ptrdiff_t(row[columns.idColumn].size()); ++i)
        items.push_back(Json::object({{"id", row[columns.idColumn][i]},
                                      {"type", row[columns.kindColumn][i]},
                                      {"num", row[columns.countColumn][i]}}));
    return items;
}

std::vector<Json> rewardsFromRow(const Json& row, const ItemStackColumns& columns) {
    std::vector<Json> rewards;
    for (const Json& item : rewardCentreItemsFrom(row, columns))
        rewards.push_back(itemRecord(item["type"], item["id"], item["num"].toLong()));
    return rewards;
}

std::vector<Json> giftRewards(const char* name) {
    const Json row =
        designTable("data_gifts").firstWhere([=](const Json& one) { return one["name"].toString() == name; });
    return rewardsFromRow(row, rewardColumns);
}

Json positionBand(const Json& rows, int place) {
    for (const Json& row : rows)
        if (const int last = row["max"].toInt(); place >= row["min"].toInt() && (last == 0 || place <= last))
            return row;
    return {};
}

void addToRewardCentre(Account& account, int reason, const std::vector<Json>& items,
                       const std::vector<Json>& textValues) {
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
    const Json reason = designTable("data_lingjiang_lingjiang").firstWhere([&](const Json& row) {
        return row["name"].toString() == tab["name"].toString();
    });
    return reason["type"].toInt(anyTask);
}

void addOrSetAside(Account& account, const Json& rewards) {
    constexpr int reason = 29;
    std::vector<Json> left;
    for (const Json& one : rewards) account.fullBagsFor(one).empty() ? account.addRewards(one) : left.push_back(one);
    if (!left.empty()) addToRewardCentre(account, reason, rewardCentreItems(left));
}

std::vector<Json::Entry> welfareBadges(Account& account) {
    removeExpiredRewards(account);
    const int waiting = int(account["setAside"].size());
    return {{"3", int(!hasSignedInToday(account))},
            {"4", giftBadge(account, dayGiftSeries, countTodayAsPlayed(account))},
            {"5", giftBadge(account, levelGiftSeries, account["level"].toInt())},
            {"6", Json::array({int(waiting > 0), waiting})},
            {"7", taskBadge(account)}};
}

const StoredNamesRegistration giftsStoredNames = {"daysPlayed",    "playedDay",       "signedIn",         "signedDay",
                                                  "dayGiftsTaken", "levelGiftsTaken", "onlineGiftsTaken", "onlineSince",
                                                  "setAside",      "setAsideSoFar"};
const HandlerRegistration giftsHandlers = {
    {"gift.signCheck", signInReply},       {"gift.signGet", signIn},           {"logingift.loginCheck", dayGiftsReply},
    {"logingift.getGift", takeDayGift},    {"gift.lvCheck", levelGiftsReply},  {"gift.lvGet", takeLevelGift},
    {"gift.onLineCheck", onlineGiftReply}, {"gift.onLineGet", takeOnlineGift}, {"gift.cList", listRewardCentre},
    {"gift.cGet", takeFromRewardCentre}};

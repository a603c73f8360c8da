/*
 * Serves four sorts of gifts, each with one request that shows its state and one that claims.
 * Signing in goes through a table by a running count, day and level gifts share the code around
 * GiftSeries, and gifts for time online follow a clock that starts again after each claim. The
 * claims check their conditions first and then end in giveAndReply, which adds the items, marks
 * the gift as taken and reports the money. What was claimed is kept in the account under the names
 * registered at the end.
 */
#include "standin/Gifts.h"

#include <algorithm>

#include "standin/DesignTables.h"
#include "standin/PlayedDays.h"
#include "standin/Rewards.h"

// Gifts for signing in, for the first days on a server, for levels and for time online. Each can be claimed once.
namespace {

constexpr const char *signInTable = "data_qiandao_qiandao", *firstDaysTable = "data_qitianle_kaifulibao",
                     *levelGiftTable = "data_dengji_dengji", *onlineGiftTable = "data_zaixian_zaixian";

Json moneyReply(const Account& account) {
    return Json::object({{"silver", account["silver"]}, {"gold", account["gold"]}});
}

// The mark is set after the rewards, so if addRewards throws, the gift can still be claimed. The
// reply is built last and shows the money with the gift included.
Json giveAndReply(Account& account, const Json& items, const std::function<void()>& markTaken) {
    account.addRewards(items);
    markTaken();
    return Json::object({{"0", ""}, {"1", moneyReply(account)}});
}

// Compares day numbers, so nothing has to be cleared at midnight.
bool hasSignedInToday(const Account& account) {
    return account["signedDay"].toLong() == currentDay();
}
// After the last day, the gifts for signing in begin again.
int signingDay(const Account& account) {
    // signedIn keeps growing, and only the remainder picks the row. With 7 rows and 7 days signed,
    // the result is (7 - 1) % 7 + 1 = 7 for the rest of that day and 7 % 7 + 1 = 1 on the next.
    // The table must not be empty, as its size is the divisor.
    const int signedSoFar = account["signedIn"].toInt(), days = int(designTable(signInTable).rows().listSize());
    return hasSignedInToday(account) ? (signedSoFar - 1) % days + 1 : signedSoFar % days + 1;
}

Json signInReply(const Account& account) {
    std::vector<Json> gifts;
    for (const Json& row : designTable(signInTable).rows())
        gifts.push_back(Json::object({{"id", row["id"]}, {"item", rewardCentreItemsFrom(row)}}));
    // The day is used here as a position in the table, but signIn looks it up as an id. The ids
    // must therefore run from 1 without gaps, in the order of the rows.
    const std::vector<Json> full = account.fullBagsFor(gifts[std::size_t(signingDay(account)) - 1]["item"]);
    return Json::object({{"0", ""},
                         {"1", signingDay(account)},
                         {"2", !full.empty()},
                         {"3", hasSignedInToday(account)},
                         {"4", gifts},
                         {"5", full}});
}

Json signIn(Account& account, const Json& parameters) {
    // The day in the request must be the one the account has reached, so no other row can be
    // picked. Both cases get the same refusal.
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
    // Names the stored list of claimed goals. It holds values of goalColumn, which for levels need
    // not be the ids of the rows.
    StoredName takenKey;
};
constexpr GiftSeries dayGiftSeries{firstDaysTable, "id", "dayGiftsTaken"},
    levelGiftSeries{levelGiftTable, "level", "levelGiftsTaken"};

// Returns [whether gifts are left, how many can be claimed].
Json giftBadge(const Account& account, const GiftSeries& steps, int now) {
    // With goals 1 to 7, of which 1 and 2 are taken, and now at 4, five gifts are left and two of
    // them (3 and 4) can be claimed, so the result is [1, 2].
    int left = 0, waiting = 0;
    for (const Json& row : designTable(steps.table).rows())
        if (!isAmong(account[steps.takenKey], row[steps.goalColumn])) {
            ++left;
            waiting += row[steps.goalColumn].toInt() <= now;
        }
    return Json::array({int(left > 0), waiting});
}

// The goal is sent under the given key, "day" or "level", whatever its column is called.
std::vector<Json> giftRecords(const GiftSeries& steps, const char* key) {
    std::vector<Json> gifts;
    for (const Json& row : designTable(steps.table).rows())
        gifts.push_back(
            Json::object({{"id", row["id"]}, {key, row[steps.goalColumn]}, {"item", rewardCentreItemsFrom(row)}}));
    return gifts;
}

// The step is the goal itself, not a row id. A step that is not in the table or not yet reached is
// refused before the list of taken gifts is looked at, and nothing is changed until all checks
// have passed.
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
    // The returned number of days is the limit for the claim, and dayGiftsReply shows the same
    // number under "1".
    return takeGift(account, dayGiftSeries, parameters["day"], countTodayAsPlayed(account));
}

Json levelGiftsReply(const Account& account) {
    // Gathers the items of all level gifts that are reached but not taken, so the check for full
    // bags covers every one of them and not just the next.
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
    // The number of gifts taken plus 1 is the id of the next row, so the ids must run from 1
    // without gaps. The result is null after the last one, which callers test for.
    return designTable(onlineGiftTable).find(account["onlineGiftsTaken"].toInt() + 1);
}
long long secondsUntilOnlineGift(Account& account) {
    // The clock starts when it is first asked for; time before that doesn't count.
    if (account["onlineSince"].isNull()) account["onlineSince"] = nowSeconds();
    const long long played = nowSeconds() - account["onlineSince"].toLong();
    // The table gives minutes. For a time of 5 with 120 seconds gone, 300 - 120 = 180 seconds
    // remain, and a gift that is overdue gives 0.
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
        // The next wait begins at the claim, so waiting longer than needed doesn't shorten it.
        account["onlineSince"] = nowSeconds();
    });
    // Both values are read after the mark was set, so they describe the gift that follows.
    return reply.with({{"2", !nextOnlineGift(account).isNull()}, {"3", secondsUntilOnlineGift(account)}});
}

}  // namespace

// The account can't be const, because countTodayAsPlayed needs it to be changeable.
std::vector<Json::Entry> giftBadges(Account& account) {
    return {{"3", int(!hasSignedInToday(account))},
            {"4", giftBadge(account, dayGiftSeries, countTodayAsPlayed(account))},
            {"5", giftBadge(account, levelGiftSeries, account["level"].toInt())}};
}

const StoredNamesRegistration giftsStoredNames = {"signedIn",        "signedDay",        "dayGiftsTaken",
                                                  "levelGiftsTaken", "onlineGiftsTaken", "onlineSince"};
const HandlerRegistration giftsHandlers = {{"gift.signCheck", signInReply},         {"gift.signGet", signIn},
                                           {"logingift.loginCheck", dayGiftsReply}, {"logingift.getGift", takeDayGift},
                                           {"gift.lvCheck", levelGiftsReply},       {"gift.lvGet", takeLevelGift},
                                           {"gift.onLineCheck", onlineGiftReply},   {"gift.onLineGet", takeOnlineGift}};

/*
 * Answers the requests of the gift pages and keeps, in the account, what the player has already
 * taken. A page's state is computed from design tables and stored counters; a request to take
 * something is checked against the same data and then goes through given(), which adds the rewards
 * before it records them as taken. The reward centre is a stored list that other code fills
 * through addToRewardCentre or addOrSetAside. Several pages depend on playedDayCount, which counts
 * the current day when it is first called on that day.
 */
#include <fmt/chrono.h>

#include <algorithm>

#include "standin/Design.h"
#include "standin/Welfare.h"

// Gifts for signing in, for the first days on a server, for levels and for time online, and the reward centre. Each can
// be taken once.
namespace {

// The code of every refusal in these handlers; only the text tells the player the reason.
constexpr int notThere = 0;
constexpr const char *signIns = "data_qiandao_qiandao", *firstDays = "data_qitianle_kaifulibao",
                     *levelGifts = "data_dengji_dengji", *onlineGifts = "data_zaixian_zaixian";

Json money(Account& account) {
    return Json::object({{"silver", account["silver"]}, {"gold", account["gold"]}});
}

// The order matters. If addRewards throws, `taken` does not run and the gift stays available; the
// money is read last, so the reply shows the new balance.
Json given(Account& account, const Json& things, const std::function<void()>& taken) {
    account.addRewards(things);
    taken();
    return Json::object({{"0", ""}, {"1", money(account)}});
}

// After the last day, the gifts for signing in begin again.
bool signedToday(Account& account) {
    return account["signedDay"].toLong() == currentDay();
}
// The day whose gift the page shows. With 30 rows and 30 signings, it is still day 30 on the day
// of the last signing, as (30 - 1) % 30 + 1, and day 1 on the next, as 30 % 30 + 1.
int signingDay(Account& account) {
    const int signedSoFar = account["signedIn"].toInt(), days = int(designTable(signIns).rows().size());
    return signedToday(account) ? (signedSoFar - 1) % days + 1 : signedSoFar % days + 1;
}

Json signInState(Account& account) {
    std::vector<Json> gifts;
    for (const Json& row : designTable(signIns).rows())
        gifts.push_back(Json::object({{"id", row["id"]}, {"item", rewardCentreItemsFrom(row)}}));
    // Takes today's gift by position while signIn finds it by its key, so the table's rows must
    // stand in the order of their days.
    const std::vector<Json> full = account.fullBagsFor(gifts[std::size_t(signingDay(account)) - 1]["item"]);
    return Json::object({{"0", ""},
                         {"1", signingDay(account)},
                         {"2", !full.empty()},
                         {"3", signedToday(account)},
                         {"4", gifts},
                         {"5", full}});
}

// The client must name the day that the page shows; a request for another day is refused, as is a
// second one today.
Json signIn(Account& account, const Json& asked) {
    if (signedToday(account) || asked["day"].toInt() != signingDay(account))
        throw RequestRefused{notThere, "今日已签到"};
    return given(account, rewardCentreItemsFrom(designTable(signIns).find(asked["day"])), [&] {
        // The count goes on growing past the length of the table, and signingDay wraps it. Both
        // fields must change together: after 5 signings day 6 is due, and with 6 signings and
        // today's date signingDay still gives 6. Without the date it would move on to 7.
        account["signedIn"] = account["signedIn"].toInt() + 1;
        account["signedDay"] = currentDay();
    });
}

// Gifts that become available one after the other: the column says from which day or level on.
struct Steps {
    // `column` holds the number that is compared with the player's progress and also stored in the
    // list `taken`.
    const char *table, *column;
    StoredName taken;
};
// For levels the stored number is the level itself, not the row's id.
constexpr Steps ofDays{firstDays, "id", "dayGiftsTaken"}, ofLevels{levelGifts, "level", "levelGiftsTaken"};

// With steps 1 to 7, of which 1 and 2 are taken, day 4 gives [1, 2]: some are left, and 3 and 4
// can be taken.
Json offer(Account& account, const Steps& steps, int now) {  // [whether gifts are left, how many can be taken]
    int left = 0, waiting = 0;
    for (const Json& row : designTable(steps.table).rows())
        if (!isAmong(account[steps.taken], row[steps.column])) {
            ++left;
            // The comparison adds 1 or 0. Steps in the future count as left but not as waiting.
            waiting += row[steps.column].toInt() <= now;
        }
    return Json::array({int(left > 0), waiting});
}

std::vector<Json> giftsOf(const Steps& steps, const char* key) {
    std::vector<Json> gifts;
    for (const Json& row : designTable(steps.table).rows())
        gifts.push_back(
            Json::object({{"id", row["id"]}, {key, row[steps.column]}, {"item", rewardCentreItemsFrom(row)}}));
    return gifts;
}

Json take(Account& account, const Steps& steps, const Json& step, int now) {
    // Searches by the column because a level is not the row's id. A number that the table does not
    // have gives a null row and is refused below.
    const Json row =
        designTable(steps.table).firstWhere([&](const Json& one) { return one[steps.column].toInt() == step.toInt(); });
    if (row.isNull() || step.toInt() > now) throw RequestRefused{notThere, "尚不能领取"};
    if (isAmong(account[steps.taken], step)) throw RequestRefused{notThere, "已经领取过了"};
    // Stores the step as a number, whatever form it had in the request.
    return given(account, rewardCentreItemsFrom(row), [&] { account[steps.taken].append(step.toInt()); });
}

// Showing this page also counts today as played, because playedDayCount does so.
Json dayGifts(Account& account) {
    return Json::object(
        {{"0", ""}, {"1", playedDayCount(account)}, {"2", account[ofDays.taken]}, {"3", giftsOf(ofDays, "day")}});
}
Json takeDayGift(Account& account, const Json& asked) {
    return take(account, ofDays, asked["day"], playedDayCount(account));
}

// The check for full bags covers the items of every gift that the player could take now, not just
// of the next one.
Json levelGiftState(Account& account) {
    std::vector<Json> waiting;
    for (const Json& row : designTable(levelGifts).rows())
        if (row["level"].toInt() <= account["level"].toInt() && !isAmong(account[ofLevels.taken], row["level"]))
            for (const Json& thing : rewardCentreItemsFrom(row)) waiting.push_back(thing);
    const std::vector<Json> full = account.fullBagsForAny(waiting);
    return Json::object({{"0", ""},
                         {"1", account[ofLevels.taken]},
                         {"2", !full.empty()},
                         {"3", giftsOf(ofLevels, "level")},
                         {"4", full}});
}
Json takeLevelGift(Account& account, const Json& asked) {
    return take(account, ofLevels, asked["lv"], account["level"].toInt());
}

// The next gift for time online.
Json nextOnline(Account& account) {
    // Gifts are numbered from 1 and taken in order, so the count taken plus one is the next
    // number. After the last gift the row is null, which the callers test.
    return designTable(onlineGifts).find(account["onlineGiftsTaken"].toInt() + 1);
}
long long secondsLeft(Account& account) {
    // The clock starts when it is first asked for, so a new account waits the full time of the
    // first gift.
    if (account["onlineSince"].isNull()) account["onlineSince"] = nowSeconds();
    const long long played = nowSeconds() - account["onlineSince"].toLong();
    // The table has minutes: with 5 of them and 120 seconds played, 180 are left. A gift that is
    // overdue gives 0, never a negative number.
    return std::max(0ll, nextOnline(account)["time"].toLong() * 60 - played);
}

Json onlineState(Account& account) {
    const std::vector<Json> full = account.fullBagsFor(rewardCentreItemsFrom(nextOnline(account)));
    return Json::object({{"0", ""},
                         {"2", !full.empty()},
                         {"3", secondsLeft(account)},
                         {"4", !nextOnline(account).isNull()},
                         {"5", rewardCentreItemsFrom(nextOnline(account))},
                         {"6", full}});
}
Json takeOnline(Account& account) {
    if (nextOnline(account).isNull() || secondsLeft(account) > 0) throw RequestRefused{notThere, "时辰未到"};
    // The lambda restarts the clock, so time waited beyond this gift does not count towards the
    // next.
    const Json reply = given(account, rewardCentreItemsFrom(nextOnline(account)), [&] {
        account["onlineGiftsTaken"] = account["onlineGiftsTaken"].toInt() + 1;
        account["onlineSince"] = nowSeconds();
    });
    // Runs after given() has moved the count on, so both fields describe the following gift.
    return reply.with({{"2", !nextOnline(account).isNull()}, {"3", secondsLeft(account)}});
}

// `day` is used to decide when a reward is dropped; `time` is text in the machine's local time
// zone.
std::vector<Json::Entry> dateOfToday() {
    return {{"day", currentDay()}, {"time", fmt::format("{:%m-%d %H:%M}", fmt::localtime(std::time_t(nowSeconds())))}};
}

// Removes rewards after fourteen days on which the player was online, as the page announces. Rewards without a date
// come from the initial account and get today's.
void dropForgotten(Account& account) {
    // Counts logins from the day after the reward was stored, and playedDayCount records one for
    // each day played. A reward of day 100 goes on the fourteenth day played from day 101 on; days
    // away do not shorten its time.
    constexpr long long waits = 14;
    playedDayCount(account);  // This also counts today.
    std::vector<Json> left;
    for (const Json& one : account["setAside"])
        if (one["day"].isNull())
            left.push_back(one.with(dateOfToday()));
        else if (account.deedCount("login", one["day"].toLong() + 1) < waits)
            left.push_back(one);
    // Writes the list only if something was dropped or got a date.
    if (Json(left).toJson() != account["setAside"].toJson()) account["setAside"] = left;
}

// Drops old rewards first, so that neither the list nor the check for full bags includes them.
Json centre(Account& account) {
    dropForgotten(account);
    std::vector<Json> things;
    for (const Json& one : account["setAside"])
        for (const Json& thing : one["item"]) things.push_back(thing);
    return Json::object({{"0", ""}, {"1", account["setAside"]}, {"2", !account.fullBagsForAny(things).empty()}});
}
// With `t` 2 everything is taken, otherwise only the entry whose `_id` is `objId`.
Json takeSetAside(Account& account, const Json& asked) {
    const bool all = asked["t"].toInt() == 2;
    std::vector<Json> left, taken;
    for (const Json& one : account["setAside"]) {
        if (!all && one["_id"].toString() != asked["objId"].toString())
            left.push_back(one);
        else
            for (const Json& thing : one["item"]) taken.push_back(thing);
    }
    // An unknown id, or one that was already taken, finds no items and ends here, before the
    // account changes.
    if (taken.empty()) throw RequestRefused{notThere, "该奖励已领取"};
    return given(account, taken, [&] { account["setAside"] = left; }).with({{"2", taken}});
}

}  // namespace

// Counts at most once a day and may be called any number of times. It also records the login from
// which dropForgotten and firstPlayedDay work, so code that needs either must let this run first.
int playedDayCount(Account& account) {
    if (account["playedDay"].toLong() != currentDay()) {
        account["daysPlayed"] = account["daysPlayed"].toInt() + 1;
        account.recordDeed("login", 1);
    }
    account["playedDay"] = currentDay();
    return account["daysPlayed"].toInt();
}

// For an account without the `new` mark the second half is not evaluated, so this call does not
// count the day.
bool isFirstDay(Account& account) {
    return account["new"].toBool() && playedDayCount(account) == 1;
}

// The logins are stored by day, and the first entry is taken as the earliest. An account without
// logins gives today.
long long firstPlayedDay(Account& account) {
    const auto logins = account["deeds"]["login"].entries();
    return logins.empty() ? currentDay() : logins.front().key.toLong();
}

// Renames the short fields of reward records, `t` and `n`, to those that the gift pages use.
std::vector<Json> rewardCentreItems(const Json& prizes) {
    std::vector<Json> things;
    for (const Json& one : prizes)
        things.push_back(Json::object({{"id", one["id"]}, {"type", one["t"]}, {"num", one["n"]}}));
    return things;
}

// Table rows keep items in parallel columns, read by index; the length of the id column decides
// how many there are.
std::vector<Json> rewardCentreItemsFrom(const Json& row, const ItemStackColumns& columns) {
    std::vector<Json> things;
    for (std::ptrdiff_t i = 0; i < std::ptrdiff_t(row[columns.idColumn].size()); ++i)
        things.push_back(Json::object({{"id", row[columns.idColumn][i]},
                                       {"type", row[columns.kindColumn][i]},
                                       {"num", row[columns.countColumn][i]}}));
    return things;
}

// Goes through the form of the gift pages, then builds reward records; itemRecord takes the kind
// before the id.
std::vector<Json> rewardsFromRow(const Json& row, const ItemStackColumns& columns) {
    std::vector<Json> prizes;
    for (const Json& thing : rewardCentreItemsFrom(row, columns))
        prizes.push_back(itemRecord(thing["type"], thing["id"], thing["num"].toLong()));
    return prizes;
}

std::vector<Json> giftRewards(const char* name) {
    const Json row =
        designTable("data_gifts").firstWhere([=](const Json& one) { return one["name"].toString() == name; });
    return rewardsFromRow(row, rewardColumns);
}

// A band with `max` 0 has no upper end: 11 to 20 holds place 15, and 101 to 0 holds place 500. The
// first match wins, and a place outside all bands gives an empty Json.
Json positionBand(const Json& rows, int place) {
    for (const Json& row : rows)
        if (const int last = row["max"].toInt(); place >= row["min"].toInt() && (last == 0 || place <= last))
            return row;
    return {};
}

void addToRewardCentre(Account& account, int reason, const std::vector<Json>& items,
                       const std::vector<Json>& textValues) {
    // The counter is kept apart from the list, because the list shrinks. If three rewards came and
    // were taken, the next is still gift4, so takeSetAside never meets an id twice.
    const long long number = account["setAsideSoFar"].toLong() + 1;
    account["setAsideSoFar"] = number;
    std::vector<Json> all = {
        Json::object(
            {{"_id", fmt::format("gift{}", number)}, {"type", reason}, {"otherData", textValues}, {"item", items}})
            .with(dateOfToday())};  // the newest first
    for (const Json& older : account["setAside"]) all.push_back(older);
    account["setAside"] = all;
}

// The two tables are linked only by name: the activity's number finds its tab, and the tab's name
// finds the reason. Without a type there, `anyTask` is used.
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
    // Each reward is checked after the earlier ones were added, so bags that fill up on the way
    // send only what no longer fits to the reward centre.
    for (const Json& one : rewards) account.fullBagsFor(one).empty() ? account.addRewards(one) : left.push_back(one);
    if (!left.empty()) addToRewardCentre(account, reason, rewardCentreItems(left));
}

std::vector<Json::Entry> welfareBadges(Account& account) {
    // Must come before the count of waiting rewards, or the badge would include some that the page
    // no longer lists.
    dropForgotten(account);
    const int waiting = int(account["setAside"].size());
    return {{"3", int(!signedToday(account))},
            {"4", offer(account, ofDays, playedDayCount(account))},
            {"5", offer(account, ofLevels, account["level"].toInt())},
            {"6", Json::array({int(waiting > 0), waiting})},
            {"7", taskBadge(account)}};
}

// Lists the account fields that the code above writes by name; the logins are stored through
// recordDeed instead.
const StoredNamesRegistration giftsKeeps = {"daysPlayed",    "playedDay",       "signedIn",         "signedDay",
                                            "dayGiftsTaken", "levelGiftsTaken", "onlineGiftsTaken", "onlineSince",
                                            "setAside",      "setAsideSoFar"};
// Requests that just show a page can change the account too: the reward centre drops old entries,
// and the page for time online can start the clock.
const HandlerRegistration giftsAnswers = {
    {"gift.signCheck", signInState},    {"gift.signGet", signIn},         {"logingift.loginCheck", dayGifts},
    {"logingift.getGift", takeDayGift}, {"gift.lvCheck", levelGiftState}, {"gift.lvGet", takeLevelGift},
    {"gift.onLineCheck", onlineState},  {"gift.onLineGet", takeOnline},   {"gift.cList", centre},
    {"gift.cGet", takeSetAside}};

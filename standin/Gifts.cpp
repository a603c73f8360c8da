#include <fmt/chrono.h>

#include <algorithm>

#include "standin/Design.h"
#include "standin/Welfare.h"

// Gifts for signing in, for a server's first days, for levels, for the time that one plays, and what is set aside for a
// player. Each can be taken once.
namespace {

constexpr int notThere = 0;
constexpr const char *signIns = "data_qiandao_qiandao", *firstDays = "data_qitianle_kaifulibao",
                     *levelGifts = "data_dengji_dengji", *onlineGifts = "data_zaixian_zaixian";

Value money(Account& account) {
    return Value::object({{"silver", account["silver"]}, {"gold", account["gold"]}});
}

Value given(Account& account, const Value& things, const std::function<void()>& taken) {
    account.give(things);
    taken();
    return Value::object({{"0", ""}, {"1", money(account)}});
}

// The days of signing in come round again after the last one.
bool signedToday(Account& account) {
    return account["signedDay"].toLong() == today();
}
int signingDay(Account& account) {
    const int signedSoFar = account["signedIn"].toInt(), days = int(design(signIns).rows().size());
    return signedToday(account) ? (signedSoFar - 1) % days + 1 : signedSoFar % days + 1;
}

Value signInState(Account& account) {
    std::vector<Value> gifts;
    for (const Value& row : design(signIns).rows())
        gifts.push_back(Value::object({{"id", row["id"]}, {"item", thingsIn(row)}}));
    const std::vector<Value> full = account.fullFor(gifts[std::size_t(signingDay(account)) - 1]["item"]);
    return Value::object({{"0", ""},
                          {"1", signingDay(account)},
                          {"2", !full.empty()},
                          {"3", signedToday(account)},
                          {"4", gifts},
                          {"5", full}});
}

Value signIn(Account& account, const Value& asked) {
    if (signedToday(account) || asked["day"].toInt() != signingDay(account)) throw Refused{notThere, "今日已签到"};
    return given(account, thingsIn(design(signIns).find(asked["day"])), [&] {
        account["signedIn"] = account["signedIn"].toInt() + 1;
        account["signedDay"] = today();
    });
}

// Those of a table whose column says when they can be had.
struct Steps {
    const char *table, *column;
    Name taken;
};
constexpr Steps ofDays{firstDays, "id", "dayGiftsTaken"}, ofLevels{levelGifts, "level", "levelGiftsTaken"};

Value offer(Account& account, const Steps& steps, int now) {  // [shown, how many wait]
    int left = 0, waiting = 0;
    for (const Value& row : design(steps.table).rows())
        if (!isAmong(account[steps.taken], row[steps.column])) {
            ++left;
            waiting += row[steps.column].toInt() <= now;
        }
    return Value::array({int(left > 0), waiting});
}

std::vector<Value> giftsOf(const Steps& steps, const char* key) {
    std::vector<Value> gifts;
    for (const Value& row : design(steps.table).rows())
        gifts.push_back(Value::object({{"id", row["id"]}, {key, row[steps.column]}, {"item", thingsIn(row)}}));
    return gifts;
}

Value take(Account& account, const Steps& steps, const Value& step, int now) {
    const Value row =
        design(steps.table).first([&](const Value& one) { return one[steps.column].toInt() == step.toInt(); });
    if (row.isNull() || step.toInt() > now) throw Refused{notThere, "尚不能领取"};
    if (isAmong(account[steps.taken], step)) throw Refused{notThere, "已经领取过了"};
    return given(account, thingsIn(row), [&] { account[steps.taken].add(step.toInt()); });
}

Value dayGifts(Account& account) {
    return Value::object(
        {{"0", ""}, {"1", daysPlayed(account)}, {"2", account[ofDays.taken]}, {"3", giftsOf(ofDays, "day")}});
}
Value takeDayGift(Account& account, const Value& asked) {
    return take(account, ofDays, asked["day"], daysPlayed(account));
}

Value levelGiftState(Account& account) {
    std::vector<Value> waiting;
    for (const Value& row : design(levelGifts).rows())
        if (row["level"].toInt() <= account["level"].toInt() && !isAmong(account[ofLevels.taken], row["level"]))
            for (const Value& thing : thingsIn(row)) waiting.push_back(thing);
    const std::vector<Value> full = account.fullForAny(waiting);
    return Value::object({{"0", ""},
                          {"1", account[ofLevels.taken]},
                          {"2", !full.empty()},
                          {"3", giftsOf(ofLevels, "level")},
                          {"4", full}});
}
Value takeLevelGift(Account& account, const Value& asked) {
    return take(account, ofLevels, asked["lv"], account["level"].toInt());
}

// The next one for the time that he plays, and how long it is until then.
Value nextOnline(Account& account) {
    return design(onlineGifts).find(account["onlineGiftsTaken"].toInt() + 1);
}
long long secondsLeft(Account& account) {
    if (account["onlineSince"].isNull()) account["onlineSince"] = seconds();
    const long long played = seconds() - account["onlineSince"].toLong();
    return std::max(0ll, nextOnline(account)["time"].toLong() * 60 - played);
}

Value onlineState(Account& account) {
    const std::vector<Value> full = account.fullFor(thingsIn(nextOnline(account)));
    return Value::object({{"0", ""},
                          {"2", !full.empty()},
                          {"3", secondsLeft(account)},
                          {"4", !nextOnline(account).isNull()},
                          {"5", thingsIn(nextOnline(account))},
                          {"6", full}});
}
Value takeOnline(Account& account) {
    if (nextOnline(account).isNull() || secondsLeft(account) > 0) throw Refused{notThere, "时辰未到"};
    const Value reply = given(account, thingsIn(nextOnline(account)), [&] {
        account["onlineGiftsTaken"] = account["onlineGiftsTaken"].toInt() + 1;
        account["onlineSince"] = seconds();
    });
    return reply.with({{"2", !nextOnline(account).isNull()}, {"3", secondsLeft(account)}});
}

std::vector<Value::Entry> dateOfToday() {
    return {{"day", today()}, {"time", fmt::format("{:%m-%d %H:%M}", fmt::localtime(std::time_t(seconds())))}};
}

// Prizes wait for fourteen days on which he plays, as their page says. Those with which he begins have come today.
void dropForgotten(Account& account) {
    constexpr long long waits = 14;
    daysPlayed(account);  // counts today
    std::vector<Value> left;
    for (const Value& one : account["setAside"])
        if (one["day"].isNull())
            left.push_back(one.with(dateOfToday()));
        else if (account.done("login", one["day"].toLong() + 1) < waits)
            left.push_back(one);
    if (Value(left).toJson() != account["setAside"].toJson()) account["setAside"] = left;
}

Value centre(Account& account) {
    dropForgotten(account);
    std::vector<Value> things;
    for (const Value& one : account["setAside"])
        for (const Value& thing : one["item"]) things.push_back(thing);
    return Value::object({{"0", ""}, {"1", account["setAside"]}, {"2", !account.fullForAny(things).empty()}});
}
Value takeSetAside(Account& account, const Value& asked) {
    const bool all = asked["t"].toInt() == 2;
    std::vector<Value> left, taken;
    for (const Value& one : account["setAside"]) {
        if (!all && one["_id"].toString() != asked["objId"].toString())
            left.push_back(one);
        else
            for (const Value& thing : one["item"]) taken.push_back(thing);
    }
    if (taken.empty()) throw Refused{notThere, "该奖励已领取"};
    return given(account, taken, [&] { account["setAside"] = left; }).with({{"2", taken}});
}

}  // namespace

int daysPlayed(Account& account) {
    if (account["playedDay"].toLong() != today()) {
        account["daysPlayed"] = account["daysPlayed"].toInt() + 1;
        account.did("login", 1);
    }
    account["playedDay"] = today();
    return account["daysPlayed"].toInt();
}

bool isFirstDay(Account& account) {
    return account["new"].toBool() && daysPlayed(account) == 1;
}

long long firstDay(Account& account) {
    const auto logins = account["deeds"]["login"].entries();
    return logins.empty() ? today() : logins.front().key.toLong();
}

std::vector<Value> asThings(const Value& prizes) {
    std::vector<Value> things;
    for (const Value& one : prizes)
        things.push_back(Value::object({{"id", one["id"]}, {"type", one["t"]}, {"num", one["n"]}}));
    return things;
}

std::vector<Value> thingsIn(const Value& row, const RewardColumns& columns) {
    std::vector<Value> things;
    for (std::ptrdiff_t i = 0; i < std::ptrdiff_t(row[columns.id].size()); ++i)
        things.push_back(Value::object(
            {{"id", row[columns.id][i]}, {"type", row[columns.kind][i]}, {"num", row[columns.count][i]}}));
    return things;
}

std::vector<Value> prizesIn(const Value& row, const RewardColumns& columns) {
    std::vector<Value> prizes;
    for (const Value& thing : thingsIn(row, columns))
        prizes.push_back(prize(thing["type"], thing["id"], thing["num"].toLong()));
    return prizes;
}

std::vector<Value> giftCalled(const char* name) {
    const Value row = design("data_gifts").first([=](const Value& one) { return one["name"].toString() == name; });
    return prizesIn(row, rewardColumns);
}

Value bandOf(const Value& rows, int place) {
    for (const Value& row : rows)
        if (const int last = row["max"].toInt(); place >= row["min"].toInt() && (last == 0 || place <= last))
            return row;
    return {};
}

void setAside(Account& account, int reason, const std::vector<Value>& things, const std::vector<Value>& said) {
    const long long number = account["setAsideSoFar"].toLong() + 1;
    account["setAsideSoFar"] = number;
    std::vector<Value> all = {
        Value::object({{"_id", fmt::format("gift{}", number)}, {"type", reason}, {"otherData", said}, {"item", things}})
            .with(dateOfToday())};  // the newest first
    for (const Value& older : account["setAside"]) all.push_back(older);
    account["setAside"] = all;
}

void bring(Account& account, const Value& prizes) {
    constexpr int reason = 29;
    std::vector<Value> left;
    for (const Value& one : prizes) account.fullFor(one).empty() ? account.give(one) : left.push_back(one);
    if (!left.empty()) setAside(account, reason, asThings(left));
}

std::vector<Value::Entry> welfareBadges(Account& account) {
    dropForgotten(account);
    const int waiting = int(account["setAside"].size());
    return {{"3", int(!signedToday(account))},
            {"4", offer(account, ofDays, daysPlayed(account))},
            {"5", offer(account, ofLevels, account["level"].toInt())},
            {"6", Value::array({int(waiting > 0), waiting})},
            {"7", taskBadge(account)}};
}

const Keeps giftsKeeps = {"daysPlayed",      "playedDay",        "signedIn",    "signedDay", "dayGiftsTaken",
                          "levelGiftsTaken", "onlineGiftsTaken", "onlineSince", "setAside",  "setAsideSoFar"};
const Answers giftsAnswers = {
    {"gift.signCheck", signInState},    {"gift.signGet", signIn},         {"logingift.loginCheck", dayGifts},
    {"logingift.getGift", takeDayGift}, {"gift.lvCheck", levelGiftState}, {"gift.lvGet", takeLevelGift},
    {"gift.onLineCheck", onlineState},  {"gift.onLineGet", takeOnline},   {"gift.cList", centre},
    {"gift.cGet", takeSetAside}};

/*
 * Turns the rule of each activity into the times of its present or next run, and answers from them
 * whether it runs and for how long. The rule comes from a design table, or from code for the
 * payback activity, and repeats after a fixed number of days. A map of callbacks, filled by
 * WaitingRule objects, tells which running activities have something waiting for the player.
 */
#include "standin/Calendar.h"

#include <fmt/chrono.h>

#include "data/OptionalColumnsRegistrar.h"
#include "standin/Account.h"
#include "standin/DesignTables.h"

namespace {

const OptionalColumnsRegistrar optionalHubColumns{"data_jingcaihuodong_jingcaihuodong", {"season"}};

constexpr const char* hub = "data_jingcaihuodong_jingcaihuodong";

// When an activity runs, in days. `firstDay` counts from a Monday.
struct RunRule {
    // With these defaults a run of 14 days repeats every 14 days, so there is no gap between
    // seasons.
    int firstDay = 0, dayCount = 14, periodDays = 14;
};

std::optional<RunRule> runRuleOf(HubPageId activity) {
    if (activity == serverPaybackActivity) return RunRule{.firstDay = 7, .dayCount = 7};
    const Json row =
        designTable(hub).firstWhere([=](const Json& one) { return one["huodong"].toInt() == int(activity); });
    if (row["open"].toInt() != 1) return {};
    const Json season = row["season"];
    if (season.isNull()) return RunRule{};  // always
    return RunRule{season[0].toInt(), season[1].toInt(), season[2].toInt()};
}

// With days counted from 1 January 1970, a Thursday, day 4 is a Monday.
constexpr long long firstMonday = 4;

Json activityStatusReply(Account&) {
    const std::string payback = std::to_string(int(serverPaybackActivity));
    std::vector<Json::Entry> all = {
        {"err", ""}, {payback, Json::object({{payback, int(isActivityRunning(serverPaybackActivity))}})}};
    for (const Json& row : designTable(hub).rows())
        all.emplace_back(row["huodong"].toString(), int(isActivityRunning(HubPageId(row["huodong"].toInt()))));
    return Json::object(all);
}

}  // namespace

Season activitySeason(HubPageId activity) {
    const std::optional<RunRule> run = runRuleOf(activity);
    // Without a rule the season is all zeros, which isActivityRunning() takes as over.
    if (!run) return {};
    const long long since = currentDay() - firstMonday - run->firstDay;
    // The second modulo keeps the remainder from being negative when `since` is. On day 20, a rule
    // of 7, 7, 14 gives since = 9 and first = 11. That run ended with day 17, so the next line
    // moves on to day 25.
    long long first = currentDay() - (since % run->periodDays + run->periodDays) % run->periodDays;
    if (currentDay() >= first + run->dayCount) first += run->periodDays;
    return {first, startOfDayMs(first), startOfDayMs(first + run->dayCount)};
}

long long lastShownMs(HubPageId activity) {
    return activitySeason(activity).endsAtMs - 1000;
}

bool isActivityRunning(HubPageId activity) {
    const Season season = activitySeason(activity);
    return season.beginsAtMs <= nowMs() && nowMs() < season.endsAtMs;
}

void requireActivity(HubPageId activity) {
    if (!isActivityRunning(activity)) throw RequestRefused{ErrorCode::ActivityOver, "活动已经结束"};
}

std::string dateText(long long timeMs) {
    const std::tm date = fmt::localtime(std::time_t(timeMs / 1000));
    return fmt::format("{}月{}日{:02}:{:02}", date.tm_mon + 1, date.tm_mday, date.tm_hour, date.tm_min);
}

long long remainingMsOf(HubPageId activity) {
    return isActivityRunning(activity) ? activitySeason(activity).endsAtMs - nowMs() : 0;
}

namespace {
auto& waitingRules() {
    // Being local to the function, the map is created on first use, so WaitingRule objects in
    // other files can register during static initialisation in whatever order.
    static std::map<HubPageId, std::function<bool(Account&)>> all;
    return all;
}
}  // namespace

WaitingRule::WaitingRule(HubPageId activity, std::function<bool(Account& account)> isWaiting) {
    waitingRules()[activity] = std::move(isWaiting);
}

bool hasWaitingRule(HubPageId activity) {
    return waitingRules().contains(activity);
}

bool isSomethingWaiting(Account& account, HubPageId activity) {
    // The order matters: at() would throw for an activity without a rule, and the rule is asked
    // only during the season.
    return hasWaitingRule(activity) && isActivityRunning(activity) && waitingRules().at(activity)(account);
}

std::vector<Json> activitiesWithSomethingWaiting(Account& account) {
    std::vector<Json> all;
    for (const auto& [activity, isWaiting] : waitingRules())
        if (isSomethingWaiting(account, activity)) all.push_back(int(activity));
    return all;
}

const HandlerRegistration calendarHandlers = {{"activity.status", activityStatusReply}};

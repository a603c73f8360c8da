#include "standin/Calendar.h"

#include <fmt/chrono.h>

#include "data/SomeRows.h"
#include "standin/Account.h"
#include "standin/Design.h"

namespace {

const SomeRows someActivities{"data_jingcaihuodong_jingcaihuodong", {"season"}};

constexpr const char* hub = "data_jingcaihuodong_jingcaihuodong";

// Its first day, by a calendar that begins on a Monday, how many there are, and after how many it comes again.
struct Run {
    int first = 0, days = 14, every = 14;
};

std::optional<Run> runOf(nbActivityShowType activity) {
    if (activity == everybodysPayback) return Run{.first = 7, .days = 7};
    const Value row = design(hub).first([=](const Value& one) { return one["huodong"].toInt() == int(activity); });
    if (row["open"].toInt() != 1) return {};
    const Value season = row["season"];
    if (season.isNull()) return Run{};  // always
    return Run{season[0].toInt(), season[1].toInt(), season[2].toInt()};
}

constexpr int over = 1500801;
constexpr long long firstMonday = 4;

Value status(Account&) {
    const std::string payback = std::to_string(int(everybodysPayback));
    std::vector<Value::Entry> all = {{"err", ""}, {payback, Value::object({{payback, int(runs(everybodysPayback))}})}};
    for (const Value& row : design(hub).rows())
        all.emplace_back(row["huodong"].toString(), int(runs(nbActivityShowType(row["huodong"].toInt()))));
    return Value::object(all);
}

}  // namespace

Season seasonOf(nbActivityShowType activity) {
    const std::optional<Run> run = runOf(activity);
    if (!run) return {};
    const long long since = today() - firstMonday - run->first;
    long long first = today() - (since % run->every + run->every) % run->every;
    if (today() >= first + run->days) first += run->every;
    return {first, beginOf(first), beginOf(first + run->days)};
}

long long lastMoment(nbActivityShowType activity) {
    return seasonOf(activity).to - 1000;
}

bool runs(nbActivityShowType activity) {
    const Season season = seasonOf(activity);
    return season.from <= moment() && moment() < season.to;
}

void needs(nbActivityShowType activity) {
    if (!runs(activity)) throw Refused{over, "活动已经结束"};
}

std::string dateOf(long long moment) {
    const std::tm date = fmt::localtime(std::time_t(moment / 1000));
    return fmt::format("{}月{}日{:02}:{:02}", date.tm_mon + 1, date.tm_mday, date.tm_hour, date.tm_min);
}

long long leftOf(nbActivityShowType activity) {
    return runs(activity) ? seasonOf(activity).to - moment() : 0;
}

namespace {
auto& whereSomethingWaits() {
    static std::map<nbActivityShowType, bool (*)(Account&)> all;
    return all;
}
}  // namespace

Waiting::Waiting(nbActivityShowType activity, bool (*now)(Account& account)) {
    whereSomethingWaits()[activity] = now;
}

bool mayWait(nbActivityShowType activity) {
    return whereSomethingWaits().contains(activity);
}

bool waits(Account& account, nbActivityShowType activity) {
    return mayWait(activity) && runs(activity) && whereSomethingWaits().at(activity)(account);
}

std::vector<Value> waiting(Account& account) {
    std::vector<Value> all;
    for (const auto& [activity, now] : whereSomethingWaits())
        if (waits(account, activity)) all.push_back(int(activity));
    return all;
}

const Answers calendarAnswers = {{"activity.status", status}};

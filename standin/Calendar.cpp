#include "standin/Calendar.h"

#include <fmt/chrono.h>

#include <algorithm>

#include "standin/Account.h"

namespace {

using enum nbActivityShowType;

// By the days of a fortnight that begins on a Monday.
struct Run {
    nbActivityShowType activity;
    int first = 0, days = 14, every = 14;
};
constexpr Run runs_[] = {
    {VipShouchong},
    {VipFuli},
    {MonthCard},
    {KeZhan},
    {CaiQuan},
    {ShenMi},
    {LeijiLogin, 0, 7, 7},
    {Yueqian},
    {DengjiTouzi},
    {LimitHero, 0, 4},
    {DialyActivity},
    {xianshiDuiHuan, 7, 7},
    {huanggongTanBao, 3, 4},
    {migongWaBao, 10, 4},
    {xianshiShop, 0, 7},
    {chongzhihuikui, 0, 7},
    {tuanGousai, 5, 4},
    {chongzhiqiandao},
    {creditShop, 3, 5},
    {chongwuchouka, 7, 4},
    {luckyPool, 11, 3},
    {diaoyu, 1, 4},
    {xianShiChongZhi, 4, 3},
    {everybodysPayback, 7, 7},
};

constexpr int over = 1500801;
constexpr long long day = 86'400'000, firstMonday = 4;

Value status(Account&, const Value&, const Value&) {
    std::vector<Value::Entry> all = {{"err", ""}};
    for (const Run& run : runs_) {
        const std::string number = std::to_string(int(run.activity));
        const int on = runs(run.activity);
        all.emplace_back(number, run.activity == everybodysPayback ? Value::object({{number, on}}) : Value(on));
    }
    return Value::object(all);
}

}  // namespace

Season seasonOf(nbActivityShowType activity) {
    const auto found = std::ranges::find(runs_, activity, &Run::activity);
    if (found == std::end(runs_)) return {};
    const Run run = *found;
    const long long since = today() - firstMonday - run.first;
    long long first = today() - (since % run.every + run.every) % run.every;
    if (today() >= first + run.days) first += run.every;
    const long long midnight = (seconds() - secondOfDay()) * 1000;
    return {midnight + (first - today()) * day, midnight + (first + run.days - today()) * day};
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

const Answers modules::Calendar = {{"activity.status", status}};

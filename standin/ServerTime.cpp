#include "standin/ServerTime.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>
#include <ctime>
#include <utility>

namespace {

constexpr long long wholeDay = 1000 * aDay, aWeek = 7 * wholeDay;  // in milliseconds
constexpr long long firstDay = 16'071;                             // of 2014: a machine that is before it has no date

std::atomic<long long> told = 0;   // the machine's time
std::atomic<long long> ahead = 0;  // of the machine's time
std::atomic<long long> lastDay = 0;
std::atomic<long long> steadySince = 0;  // by the machine's time: no step back since then, and no leap

long long machineTime() {
    using namespace std::chrono;
    if (const long long time = told) return time;
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

thread_local long long then = 0;

std::tm localTime(long long moment) {
    const auto time = std::time_t(moment / 1000);
    std::tm local{};
    localtime_r(&time, &local);
    return local;
}

}  // namespace

Then::Then(long long moment) : before_(std::exchange(then, moment)) {}
Then::~Then() {
    then = before_;
}

long long moment() {
    return then ? then : machineTime() + ahead;
}

long long seconds() {
    return moment() / 1000;
}

long long secondOfDay() {
    const std::tm local = localTime(moment());
    return local.tm_hour * 3600 + local.tm_min * 60 + local.tm_sec;
}

long long today() {
    if (then) return dayOf(then);
    return std::max<long long>(lastDay, dayOf(moment()));  // whoever travels west stays in the day that he had
}

long long beginOf(long long day) {
    return momentOf(day, 0);
}

long long momentOf(long long day, long long second) {
    const auto inGreenwich = std::time_t(day * aDay);
    std::tm date{};
    gmtime_r(&inGreenwich, &date);
    date.tm_sec = int(second);
    date.tm_isdst = -1;
    return std::mktime(&date) * 1000ll;
}

long long dayOf(long long moment) {
    return (moment / 1000 + localTime(moment).tm_gmtoff) / aDay;
}

long long thisWeek() {
    return (today() + 3) / 7;
}

// An absence is no wrong clock: the machine's date counts at once where it is some weeks after the game's at most. Only
// what no player does, a step back or a longer leap, is doubted until the machine has gone on for a week: the game
// takes the hour alone from it, and goes on by a day if the machine's date did, and else by none. So a year that is
// wrong costs a day at most, and whoever was away for longer is in the present after a week. Where the game is ahead
// since the clock once was, the days on which nobody plays make up for it.
static long long aheadAfter(const Value& clock) {
    constexpr long long longestAbsence = 60;  // days
    const long long last = clock["at"].toLong(), day = clock["day"].toLong(), now = machineTime();
    const long long lastOfMachine = last - clock["ahead"].toLong(), before = dayOf(lastOfMachine);
    const bool goesOn = now >= lastOfMachine && dayOf(now) <= before + longestAbsence;
    steadySince = goesOn ? clock["steadySince"].toLong(now) : now;
    const bool isSteady = goesOn && lastOfMachine >= steadySince + aWeek - wholeDay;
    const bool isNear = dayOf(now) <= day + longestAbsence, hadDate = before >= firstDay;
    if (now > last - 2 * wholeDay && (isNear || isSteady || !hadDate)) return 0;
    return (day + (dayOf(now) > before ? 1 : 0) - dayOf(now)) * wholeDay;
}

void setClock(double date) {
    told = (long long)(date * 1000);
}

Value clockNow() {
    return Value::object(
        {{"at", moment()}, {"day", today()}, {"ahead", (long long)(ahead)}, {"steadySince", (long long)(steadySince)}});
}

long long goOnFrom(const Value& clock) {
    steadySince = machineTime();
    const long long toFirst = std::max(0ll, firstDay - dayOf(machineTime())) * wholeDay;
    ahead = clock.has("at") ? std::max(aheadAfter(clock), clock["at"].toLong() - machineTime()) : toFirst;
    lastDay = clock["day"].toLong();
    const long long behind = -clock["ahead"].toLong() / wholeDay, passed = today() - lastDay;
    return clock.has("at") ? std::clamp(passed - 1, 0ll, std::max(0ll, behind)) : 0;
}

#include "standin/ServerTime.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>
#include <ctime>

namespace {

constexpr long long wholeDay = 1000 * aDay, aWeek = 7 * wholeDay;  // in milliseconds
constexpr long long firstDay = 16'071;                             // of 2014: a machine that is before it has no date

std::atomic<long long> told = 0;   // the machine's time
std::atomic<long long> ahead = 0;  // of the machine's time
std::atomic<long long> lastDay = 0;
std::atomic<long long> steadySince = 0;  // by the machine's time: no step back since then, and no longer gap
std::atomic<long long> gap = 0;          // the machine's time between the last two starts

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

Then::Then(long long moment) {
    then = moment;
}
Then::~Then() {
    then = 0;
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

// Nobody can tell a wrong date from a long absence at once. So the machine's counts at once where it has left out a day
// at most, and where it has gone on for a week without a step back or a gap that is longer than the one before: some
// come on Sundays only. From any other the game takes only the hour: it goes on by a day if the machine's date did, and
// else by none. So the clock that is right again finds the game where it was, or up to two days ahead, which pass while
// nobody plays; and who was away for long is in the present after a week.
static long long aheadAfter(const Value& clock) {
    constexpr long long seldom = 31 * wholeDay;
    const long long last = clock["at"].toLong(), day = clock["day"].toLong(), now = machineTime();
    const long long lastOfMachine = last - clock["ahead"].toLong(), since = now - lastOfMachine;
    const long long before = std::clamp(clock["gap"].toLong(), wholeDay, seldom);
    gap = since;
    const bool goesOn = since >= 0 && since <= before + wholeDay;
    steadySince = goesOn ? clock["steadySince"].toLong(now) : now;
    const bool nextDay = dayOf(now) <= day + 2, hadDate = dayOf(lastOfMachine) >= firstDay;
    const bool isSteady = goesOn && lastOfMachine >= steadySince + aWeek - wholeDay;
    if (now > last - 2 * wholeDay && (nextDay || isSteady || !hadDate)) return 0;
    return (day + (dayOf(now) > dayOf(lastOfMachine) ? 1 : 0) - dayOf(now)) * wholeDay;
}

void setClock(double date) {
    told = (long long)(date * 1000);
}

Value clockNow() {
    return Value::object({{"at", moment()},
                          {"day", today()},
                          {"ahead", (long long)(ahead)},
                          {"steadySince", (long long)(steadySince)},
                          {"gap", (long long)(gap)}});
}

long long goOnFrom(const Value& clock) {
    steadySince = machineTime();
    gap = 0;
    const long long toFirst = std::max(0ll, firstDay - dayOf(machineTime())) * wholeDay;
    ahead = clock.has("at") ? std::max(aheadAfter(clock), clock["at"].toLong() - machineTime()) : toFirst;
    lastDay = clock["day"].toLong();
    const long long behind = -clock["ahead"].toLong() / wholeDay, passed = today() - lastDay;
    return clock.has("at") ? std::clamp(passed - 1, 0ll, std::max(0ll, behind)) : 0;
}

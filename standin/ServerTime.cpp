#include "standin/ServerTime.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>
#include <ctime>
#include <utility>

namespace {

constexpr long long msPerDay = 1000 * secondsPerDay, msPerWeek = 7 * msPerDay;
// The first day of 2014. A machine with an earlier date has lost its date.
constexpr long long firstPlausibleDay = 16'071;

// The machine's time if it was set by `setMachineDate`, or else 0.
std::atomic<long long> machineTimeOverride = 0;
// How far the game's clock is ahead of the machine's.
std::atomic<long long> aheadMs = 0;
std::atomic<long long> lastKnownDay = 0;
// The machine's time since which its clock has neither gone back nor leapt.
std::atomic<long long> steadySinceMs = 0;

long long machineTimeMs() {
    using namespace std::chrono;
    if (const long long time = machineTimeOverride) return time;
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

thread_local long long pastTimeMs = 0;

std::tm localTime(long long moment) {
    const auto time = std::time_t(moment / 1000);
    std::tm local{};
    localtime_r(&time, &local);
    return local;
}

}  // namespace

ClockSetBack::ClockSetBack(long long moment) : before_(std::exchange(pastTimeMs, moment)) {}
ClockSetBack::~ClockSetBack() {
    pastTimeMs = before_;
}

long long nowMs() {
    return pastTimeMs ? pastTimeMs : machineTimeMs() + aheadMs;
}

long long nowSeconds() {
    return nowMs() / 1000;
}

long long secondOfDay() {
    const std::tm local = localTime(nowMs());
    return local.tm_hour * 3600 + local.tm_min * 60 + local.tm_sec;
}

long long currentDay() {
    if (pastTimeMs) return dayOfMs(pastTimeMs);
    // A player who travels west stays in the day that has already begun.
    return std::max<long long>(lastKnownDay, dayOfMs(nowMs()));
}

long long startOfDayMs(long long day) {
    return timeOfDayMs(day, 0);
}

long long timeOfDayMs(long long day, long long secondOfDay) {
    const auto inGreenwich = std::time_t(day * secondsPerDay);
    std::tm date{};
    gmtime_r(&inGreenwich, &date);
    date.tm_sec = int(secondOfDay);
    date.tm_isdst = -1;
    return std::mktime(&date) * 1000ll;
}

long long dayOfMs(long long timeMs) {
    return (timeMs / 1000 + localTime(timeMs).tm_gmtoff) / secondsPerDay;
}

long long currentWeek() {
    return (currentDay() + 3) / 7;
}

// An absence of up to so many days is believed at once.
constexpr long long longestAbsenceDays = 60;

// Whether the machine's clock has neither gone back nor leapt since the game's clock was saved.
static bool hasMachineClockRunSteadily(const Json& clock, long long now) {
    const long long lastOfMachine = clock["at"].toLong() - clock["ahead"].toLong();
    return now >= lastOfMachine && dayOfMs(now) <= dayOfMs(lastOfMachine) + longestAbsenceDays;
}

// Returns how far the game's clock is ahead of the machine's, in milliseconds:
// - The machine's date counts at once if it is at most `longestAbsenceDays` after the game's. That was an absence.
// - A step back or a longer leap is doubted until the machine has run steadily for a week. Until then the game takes
// only the hour from the machine, and moves on by one day if the machine's date did, and else by none. A wrong year
// therefore costs one day at most.
// - If the game is ahead because the clock was wrong once, the days without play make up for it.
static long long aheadMsAfter(const Json& clock, long long now) {
    const long long last = clock["at"].toLong(), day = clock["day"].toLong();
    const long long lastOfMachine = last - clock["ahead"].toLong(), before = dayOfMs(lastOfMachine);
    const bool isSteady =
        hasMachineClockRunSteadily(clock, now) && lastOfMachine >= steadySinceMs + msPerWeek - msPerDay;
    const bool isNear = dayOfMs(now) <= day + longestAbsenceDays, hadDate = before >= firstPlausibleDay;
    if (now > last - 2 * msPerDay && (isNear || isSteady || !hadDate)) return 0;
    return (day + (dayOfMs(now) > before ? 1 : 0) - dayOfMs(now)) * msPerDay;
}

void setMachineDate(double dateSeconds) {
    machineTimeOverride = (long long)(dateSeconds * 1000);
}

Json savedClock() {
    return Json::object({{"at", nowMs()},
                         {"day", currentDay()},
                         {"ahead", (long long)(aheadMs)},
                         {"steadySince", (long long)(steadySinceMs)}});
}

long long resumeClock(const Json& savedClock) {
    const long long now = machineTimeMs(), toFirst = std::max(0ll, firstPlausibleDay - dayOfMs(now)) * msPerDay;
    const bool isSaved = savedClock.has("at");
    steadySinceMs =
        isSaved && hasMachineClockRunSteadily(savedClock, now) ? savedClock["steadySince"].toLong(now) : now;
    aheadMs = isSaved ? std::max(aheadMsAfter(savedClock, now), savedClock["at"].toLong() - now) : toFirst;
    lastKnownDay = savedClock["day"].toLong();
    const long long behind = -savedClock["ahead"].toLong() / msPerDay, passed = currentDay() - lastKnownDay;
    return isSaved ? std::clamp(passed - 1, 0ll, std::max(0ll, behind)) : 0;
}

#pragma once
#include "data/Json.h"

// The servers share the game's clock, and a day changes at the player's local midnight. The clock never goes back, and
// an implausible date of the machine is ignored (see `resumeClock`).
constexpr long long secondsPerDay = 86'400;
// Times in milliseconds count from 1970, and so do days.
long long nowMs();
long long nowSeconds();
// The number of seconds since the player's midnight.
long long secondOfDay();
long long currentDay();
long long startOfDayMs(long long day);
// The time at which the player's clock shows `secondOfDay`, also on days when summer time begins or ends.
long long timeOfDayMs(long long day, long long secondOfDay);
long long dayOfMs(long long timeMs);
// Weeks begin on Mondays.
long long currentWeek();

// Sets the clock of this thread to a past time while the object lives, so that events can be made up for as if they
// happened then.
class ClockSetBack {
public:
    explicit ClockSetBack(long long moment);
    ~ClockSetBack();
    ClockSetBack(const ClockSetBack&) = delete;

private:
    const long long before_;
};

// Replaces the machine's date, in seconds since 1970; 0 returns to the real one.
void setMachineDate(double dateSeconds);
Json savedClock();
// Continues from a saved clock. Returns how many days the game skips because its clock was behind the real date.
long long resumeClock(const Json& savedClock);

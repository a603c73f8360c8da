#pragma once
#include "data/Json.h"

// The servers' clock is the game's, and their days those of the player: they change at his midnight. It never goes
// back, and the machine's date counts only once it is likely.
constexpr long long secondsPerDay = 86'400;                   // in seconds
long long nowMs();                                            // now, in milliseconds since 1970
long long nowSeconds();                                       // the same in seconds
long long secondOfDay();                                      // since midnight
long long currentDay();                                       // days count since 1970
long long startOfDayMs(long long day);                        // in milliseconds
long long timeOfDayMs(long long day, long long secondOfDay);  // that his clock shows, also where summer time begins
long long dayOfMs(long long timeMs);
long long currentWeek();  // begins on Mondays

// While it lives, the clock stands at a moment that is over, for whatever happened then.
class ClockStandsAt {
public:
    explicit ClockStandsAt(long long moment);
    ~ClockStandsAt();
    ClockStandsAt(const ClockStandsAt&) = delete;

private:
    const long long before_;
};

void setMachineDate(double date);  // the machine's, in seconds since 1970; 0: it tells itself
Json savedClock();
long long resumeClock(const Json& savedClock);  // as it was kept; how many days it was behind, and leaves out

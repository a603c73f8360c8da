#pragma once
#include "data/Value.h"

// The servers' clock is the game's, and their days those of the player: they change at his midnight. It never goes
// back, and the machine's date counts only once it is likely.
constexpr long long aDay = 86'400;                    // in seconds
long long moment();                                   // now, in milliseconds since 1970
long long seconds();                                  // the same in seconds
long long secondOfDay();                              // since midnight
long long today();                                    // days count since 1970
long long beginOf(long long day);                     // in milliseconds
long long momentOf(long long day, long long second);  // that his clock shows, also where summer time begins
long long dayOf(long long moment);
long long thisWeek();  // begins on Mondays

// While it lives, the clock stands at a moment that is over, for whatever happened then.
class Then {
public:
    explicit Then(long long moment);
    ~Then();
    Then(const Then&) = delete;

private:
    const long long before_;
};

void setClock(double date);  // the machine's, in seconds since 1970; 0: it tells itself
Value clockNow();
long long goOnFrom(const Value& clock);  // as it was kept; how many days it was behind, and leaves out

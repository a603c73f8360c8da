#pragma once
#include <functional>
#include <limits>
#include <vector>

#include "data/Activities.h"
#include "standin/Account.h"

// What ends at its hour and is settled then: an evening of the arena, a contest's week, an activity, a day. The servers
// settle it before they answer whatever is asked later, for everybody and with their clock standing at that moment. So
// no prize depends on when somebody comes back, and what he has reached and not taken waits for him. A boss that wakes
// at its hour does so in the same way, and who looks first changes nothing.
//     const DeadlineRegistration tournamentEndings = {{[](Account&) { return next(Saturday, 22); }, close}};
struct Deadline {
    std::function<long long(Account& account)>
        nextDeadline;                              // from now on: the last moment that counts, as `moment` tells it
    std::function<void(Account& account)> settle;  // `account` is whoever asks
};

// They are known as soon as the feature's file names them.
class DeadlineRegistration {
public:
    DeadlineRegistration(std::initializer_list<Deadline> more);
};

// All that has ended since anybody asked, also in days that were left out.
void settlePassedDeadlines(Account& account);

// What lasts for some days keeps them where the calendar leaves some out, since the servers' clock was behind.
class SkippedDaysListener {
public:
    explicit SkippedDaysListener(std::function<void(Account& account, long long days)> prolong);
};

// Moments for `next`.
enum Weekday { Monday, Tuesday, Wednesday, Thursday, Friday, Saturday, Sunday, EveryDay };
long long nextWeekdayTime(Weekday day, int hour, int minute = 0);
long long endOfPeriod(Weekday day);
long long endOfPeriod(HubPageId activity);
constexpr long long never = std::numeric_limits<long long>::max();

std::vector<Account*> realPlayers(Account& account);  // without those who live here only

#pragma once
#include <functional>
#include <limits>
#include <vector>

#include "data/Activities.h"
#include "standin/Account.h"

// Something that is settled at a fixed time: an evening of the arena, a week of a contest, an activity or a day. Before
// the servers answer a request they settle all deadlines that have passed, for all players and with the clock set back
// to the deadline. Rewards therefore do not depend on when a player comes back. Bosses that appear at a fixed time use
// this as well.
//     const DeadlineRegistration arenaDeadlines = {
//         {[](Account&) { return nextWeekdayTimeMs(EveryDay, 22); }, rewardPositions}};
struct Deadline {
    // Returns the next deadline from now on, as the last millisecond that still counts.
    std::function<long long(Account& account)> nextTimeMs;
    // `account` is the one that sends the request.
    std::function<void(Account& account)> settle;
};

// Registers a feature's deadlines. Each feature does so in its own file.
class DeadlineRegistration {
public:
    DeadlineRegistration(std::initializer_list<Deadline> more);
};

// Settles all deadlines since the last call, also those in skipped days.
void settlePassedDeadlines(Account& account);

// Registers a function that prolongs what the player has for some days, called when the servers' clock skips days.
class SkippedDaysListener {
public:
    explicit SkippedDaysListener(std::function<void(Account& account, long long days)> prolong);
};

// A weekday for the functions below. `EveryDay` means the next one, whichever it is.
enum Weekday { Monday, Tuesday, Wednesday, Thursday, Friday, Saturday, Sunday, EveryDay };
// The next time at which the clock shows this hour on such a day.
long long nextWeekdayTimeMs(Weekday day, int hour, int minute = 0);
// The last millisecond of the next such day, or of the activity's season.
long long endOfPeriodMs(Weekday day);
long long endOfPeriodMs(HubPageId activity);
constexpr long long never = std::numeric_limits<long long>::max();

// All accounts except NPCs.
std::vector<Account*> realPlayers(Account& account);

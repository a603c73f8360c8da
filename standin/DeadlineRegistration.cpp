/*
 * Settles what fell due since the last request, in order of time. Features register their
 * deadlines and listeners in two lists; each pass starts at the shared account's `settledAt`,
 * repeatedly looks for the earliest deadline after it and moves `settledAt` there. Days counted in
 * `leftOut` are then handed to the listeners for each real player.
 */
#include "standin/DeadlineRegistration.h"

#include <algorithm>

#include "standin/Calendar.h"
#include "standin/Social.h"

namespace {

// Built on first use, because registrations in other files may run before this file's own globals
// are set up.
std::vector<Deadline>& deadlines() {
    static std::vector<Deadline> all;
    return all;
}

using SkippedDaysFunction = std::function<void(Account&, long long)>;

std::vector<SkippedDaysFunction>& skippedDaysListeners() {
    static std::vector<SkippedDaysFunction> all;
    return all;
}

}  // namespace

DeadlineRegistration::DeadlineRegistration(std::initializer_list<Deadline> more) {
    deadlines().insert(deadlines().end(), more);
}

// Settles the deadlines between two times in their order.
static void settle(Account& account, long long from, long long to) {
    for (long long at = from;;) {
        std::vector<const Deadline*> due;
        long long first = to;
        for (const Deadline& one : deadlines()) {
            // Asks from one millisecond later, since a deadline exactly at `at` counts as next and
            // would be settled again.
            const ClockSetBack then(at + 1);
            // The lower bound makes every round move forward, even if a function returns a time
            // already past.
            const long long next = std::max(one.nextTimeMs(account), at + 1);
            if (next > first) continue;
            // An earlier time drops those collected so far, an equal one joins them: 80, 60, 60
            // leaves both 60s, settled in order of registration.
            if (next < first) due.clear();
            first = next;
            due.push_back(&one);
        }
        if (due.empty()) return;
        at = first;
        const ClockSetBack then(at);
        for (const Deadline* one : due) one->settle(account);
        account.accounts().shared()["settledAt"] = at;
    }
}

void settlePassedDeadlines(Account& account) {
    constexpr long long aWeek = 7 * 1000 * secondsPerDay, twoWeeks = 2 * aWeek;
    Account& shared = account.accounts().shared();
    const long long now = nowMs();
    if (shared["settledAt"].isNull()) shared["settledAt"] = now;
    const long long leftOut = shared["leftOut"].toLong(), last = shared["settledAt"].toLong();
    // After a long absence only its first week counts, because players may have taken part in what ended then, and its
    // last two weeks.
    const long long firstWeek = std::min(now, last + aWeek);
    settle(account, last, firstWeek);
    // After 30 days away, days 0 to 7 and 16 to 30 are settled; up to three weeks leave no gap.
    if (firstWeek < now) settle(account, std::max(firstWeek, now - twoWeeks), now);
    if (leftOut == 0) return;
    for (Account* one : realPlayers(account))
        for (const SkippedDaysFunction& prolong : skippedDaysListeners()) prolong(*one, leftOut);
    shared["leftOut"] = 0;
}

SkippedDaysListener::SkippedDaysListener(SkippedDaysFunction prolong) {
    skippedDaysListeners().push_back(std::move(prolong));
}

long long nextWeekdayTimeMs(Weekday day, int hour, int minute) {
    for (long long date = currentDay();; ++date) {
        // Day 0 is a Thursday: (0 + 3) % 7 = 3.
        if (day != EveryDay && (date + 3) % 7 != day) continue;
        if (const long long time = timeOfDayMs(date, (hour * 60 + minute) * 60); time >= nowMs()) return time;
    }
}

long long endOfPeriodMs(Weekday day) {
    long long date = currentDay();
    while (day != EveryDay && (date + 3) % 7 != day) ++date;
    // Today counts if it matches, so the result is never in the past.
    return startOfDayMs(date + 1) - 1;
}

long long endOfPeriodMs(HubPageId activity) {
    const long long end = activitySeason(activity).endsAtMs;
    // An end of 0 means the season has none.
    return end ? end - 1 : never;
}

std::vector<Account*> realPlayers(Account& account) {
    std::vector<Account*> all;
    for (const std::string& name : allAccounts(account))
        if (Account& one = account.accounts().account(name); !isNpc(one)) all.push_back(&one);
    // The requesting account is included even if it is an NPC or not listed.
    if (std::ranges::find(all, &account) == all.end()) all.push_back(&account);
    return all;
}

const StoredNamesRegistration deadlineStoredNames = {"settledAt", "leftOut"};

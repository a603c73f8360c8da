/*
 * Settles for an account what has ended since it was last settled, in order of time. Endings and
 * Lasting objects add to two shared lists when they are constructed. settle walks the endings from
 * the stored settledAt up to now, then hands leftOut, unless it is 0, to the Lasting callbacks for
 * each player.
 */
#include "standin/Endings.h"

#include <algorithm>

#include "standin/Calendar.h"
#include "standin/Social.h"

namespace {

std::vector<Ending>& all() {
    static std::vector<Ending> endings;
    return endings;
}

using Prolong = std::function<void(Account&, long long)>;

std::vector<Prolong>& lasting() {
    static std::vector<Prolong> prolongs;
    return prolongs;
}

}  // namespace

Endings::Endings(std::initializer_list<Ending> more) {
    all().insert(all().end(), more);
}

// What has ended in between, the earliest first.
static void settle(Account& account, long long from, long long to) {
    // Each round settles together the endings that share the earliest time after at and up to to.
    // With times 150, 120 and 120, the two at 120 come first. Taking at least at + 1 moves every
    // round forward, so the loop ends.
    for (long long at = from;;) {
        std::vector<const Ending*> due;
        long long first = to;
        for (const Ending& one : all()) {
            const Then then(at + 1);
            const long long next = std::max(one.next(account), at + 1);
            if (next > first) continue;
            if (next < first) due.clear();
            first = next;
            due.push_back(&one);
        }
        if (due.empty()) return;
        at = first;
        const Then then(at);
        for (const Ending* one : due) one->settle(account);
        account.all.shared()["settledAt"] = at;
    }
}

void settle(Account& account) {
    constexpr long long aWeek = 7 * 1000 * aDay, twoWeeks = 2 * aWeek;
    Account& shared = account.all.shared();
    const long long now = moment();
    if (shared["settledAt"].isNull()) shared["settledAt"] = now;
    const long long leftOut = shared["leftOut"].toLong(), last = shared["settledAt"].toLong();
    // Of a long absence count its first week, since players have taken part in what ended then, and its last two.
    const long long firstWeek = std::min(now, last + aWeek);
    settle(account, last, firstWeek);
    // Up to three weeks nothing is skipped. After 30 days, days 0 to 7 and 16 to 30 count; the max
    // keeps the two spans from overlapping.
    if (firstWeek < now) settle(account, std::max(firstWeek, now - twoWeeks), now);
    if (leftOut == 0) return;
    for (Account* one : players(account))
        for (const Prolong& prolong : lasting()) prolong(*one, leftOut);
    shared["leftOut"] = 0;
}

Lasting::Lasting(Prolong prolong) {
    lasting().push_back(std::move(prolong));
}

long long next(Weekday day, int hour, int minute) {
    // A time equal to the present moment still counts; if today's has passed, the search goes on
    // to the next matching day.
    for (long long date = today();; ++date) {
        if (day != EveryDay && (date + 3) % 7 != day) continue;
        if (const long long time = momentOf(date, (hour * 60 + minute) * 60); time >= moment()) return time;
    }
}

long long endOf(Weekday day) {
    long long date = today();
    while (day != EveryDay && (date + 3) % 7 != day) ++date;
    return beginOf(date + 1) - 1;
}

long long endOf(nbActivityShowType activity) {
    // The season's end is exclusive, so its last moment is one earlier; 0 stands for no end.
    const long long end = seasonOf(activity).to;
    return end ? end - 1 : never;
}

std::vector<Account*> players(Account& account) {
    std::vector<Account*> all;
    for (const std::string& name : people(account))
        if (Account& one = account.all.of(name); !one["lives"].toBool()) all.push_back(&one);
    if (std::ranges::find(all, &account) == all.end()) all.push_back(&account);
    return all;
}

const Keeps endingsKeeps = {"settledAt", "leftOut"};

#include "standin/Endings.h"

#include <algorithm>

#include "standin/Calendar.h"
#include "standin/Social.h"

namespace {

std::vector<Ending>& all() {
    static std::vector<Ending> endings;
    return endings;
}

}  // namespace

Endings::Endings(std::initializer_list<Ending> more) {
    all().insert(all().end(), more);
}

void settle(Account& account) {
    constexpr long long waits = 14 * 86'400'000ll;  // as long as any prize
    const long long now = moment();
    Account::Kept settled = account.all.shared()["settledAt"];
    if (settled.isNull()) settled = now;
    for (long long at = std::max(settled.toLong(), now - waits);; settled = at) {
        std::vector<const Ending*> due;
        long long first = now;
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
    }
}

long long next(Weekday day, int hour, int minute) {
    for (long long date = today();; ++date) {
        if (day != EveryDay && (date + 3) % 7 != day) continue;
        if (const long long time = beginOf(date) + (hour * 60 + minute) * 60'000; time >= moment()) return time;
    }
}

long long endOf(Weekday day) {
    long long date = today();
    while (day != EveryDay && (date + 3) % 7 != day) ++date;
    return beginOf(date + 1) - 1;
}

long long endOf(nbActivityShowType activity) {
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

const Keeps endingsKeeps = {"settledAt"};

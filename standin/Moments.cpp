/*
 * Shifts the times in saved accounts when the clock reads earlier than at the last save, and
 * undoes this once the clock has caught up. Numbers count as times by the names they are kept
 * under, and their size tells the unit. Each shift is recorded as a step in the shared entry, with
 * only the values that it changed. inTime first takes back the steps that the clock has passed,
 * the latest first, and then adds a new one if the clock went back again.
 */
#include "standin/Moments.h"

#include <algorithm>
#include <ranges>

#include "standin/Account.h"

namespace {

// Under these names accounts keep moments, days and weeks: alone, or all that the value holds.
constexpr std::string_view names[] = {"activityTasksWeek",
                                      "appliedTo",
                                      "arenaPaid",
                                      "at",
                                      "began",
                                      "bossAutoFrom",
                                      "carnivalBegan",
                                      "cartsShownOn",
                                      "createTime",
                                      "crossAttackedDay",
                                      "crossDay",
                                      "crossListAt",
                                      "crossToasted",
                                      "crossWeek",
                                      "day",
                                      "doubleUntil",
                                      "dungeonWeek",
                                      "feastAutoFrom",
                                      "feastDay",
                                      "feastUntil",
                                      "friends",
                                      "gifts",
                                      "giftsDay",
                                      "grownOn",
                                      "guildGaveAt",
                                      "guildGiftWeek",
                                      "guildLeft",
                                      "guildSince",
                                      "heard",
                                      "helped",
                                      "ladderDay",
                                      "limitFreeAt",
                                      "livedDay",
                                      "marketSeen",
                                      "mysterySince",
                                      "onlineSince",
                                      "opened",
                                      "paidAt",
                                      "physValAt",
                                      "playedDay",
                                      "recruitFree",
                                      "resisValAt",
                                      "restedAt",
                                      "restsUntil",
                                      "rivalsBegan",
                                      "roadCalledAt",
                                      "seen",
                                      "siegeRests",
                                      "siegeTired",
                                      "signedDay",
                                      "silverAt",
                                      "snatchedUntil",
                                      "startTime",
                                      "t",
                                      "takeoverAt",
                                      "tournamentBeatenDay",
                                      "tournamentDay",
                                      "tournamentPaid",
                                      "tournamentWeek",
                                      "triesDay",
                                      "truceUntil",
                                      "until",
                                      "upAt",
                                      "war",
                                      "when"};
// isTime uses a binary search, which would miss names that are out of order; a name added in the
// wrong place stops the build.
static_assert(std::ranges::is_sorted(names));

// One matching part is enough, and digits end a part: "recruitFree3" is looked up as
// "recruitFree", and "boss.world.until" is found by "until".
bool isTime(std::string_view key) {  // "recruitFree3", "boss.world.until"
    return std::ranges::any_of(std::views::split(key, '.'), [](const auto& part) {
        const std::string_view word(part.begin(), part.end());
        return std::ranges::binary_search(names, word.substr(0, word.find_first_of("0123456789")));
    });
}

// In the unit that the number must have: nothing is kept from before this century. Moments stay as far away, so that
// what was on its way is as far on; a day or week of the future is at least this one.
long long moved(long long kept, const Value& from, const Value& to) {
    // The least value taken for each unit. Smaller numbers, such as a count of 7 under one of the
    // names, stay as they are.
    constexpr long long second = 1000, inMilliseconds = 1'000'000'000'000, inSeconds = 1'000'000'000, inDays = 11'500,
                        inWeeks = 1'600;
    const auto by = [&](const char* clock, long long unit, bool isMoment, long long more = 0) {
        const long long last = (from[clock].toLong() + more) / unit, now = (to[clock].toLong() + more) / unit;
        // Changes only what lies ahead of a clock that went back. From 1000 to 400, a moment of
        // 1300 becomes 700, still 300 away, and 900 becomes 300, which is past as it was before.
        // From day 20005 to 20000, day 20003 becomes 20000 and not 19998. The least moment is 1,
        // so none becomes zero or negative.
        return last > now && kept > now ? std::max(isMoment ? 1 : now, kept - (last - now)) : kept;
    };
    // The tests must go from the largest unit to the smallest, because a value in milliseconds
    // passes all of them.
    if (kept >= inMilliseconds) return by("at", 1, true);
    if (kept >= inSeconds) return by("at", second, true);
    if (kept >= inDays) return by("day", 1, false);
    // Adding 3 sets the day on which a week begins: day 20002 gives week 2857 and day 20003 week
    // 2858.
    return kept >= inWeeks ? by("day", 7, false, 3) : kept;
}

Value moved(const Value& kept, const Value& from, const Value& to, bool time = false) {
    if (kept.isList()) {
        std::vector<Value> all;
        for (const Value& one : kept) all.push_back(moved(one, from, to));
        return all;
    }
    if (kept.isObject()) {
        std::vector<Value::Entry> all = kept.entries();
        // Once a name is a time, all fields in the objects below it count as times too, whatever
        // their own names are.
        for (auto& [key, value] : all) value = moved(value, from, to, time || isTime(key.toString()));
        return Value::object(all);
    }
    // What is no time enters as 0, comes back as 0 and so is returned untouched, with its type
    // kept.
    const long long before = time ? kept.toLong() : 0, now = moved(before, from, to);
    return now == before ? kept : Value(now);
}

// What is still as it was moved goes back to where it was before.
Value restored(const Value& now, const Value& before, const Value& moved) {
    // A value equal to the moved one was not changed since, so the old one is right again. If a
    // moment went from 900 to 300, then 300 becomes 900, but a 350 written meanwhile stays.
    if (now.toJson() == moved.toJson()) return before;
    if (!now.isObject() || !before.isObject()) return now;
    std::vector<Value::Entry> all = now.entries();
    // Going down field by field lets unchanged fields return although others beside them have
    // changed. Fields that the step did not record stay as they are now.
    for (auto& [key, value] : all)
        if (const std::string name = key.toString(); before.has(name))
            value = restored(value, before[name], moved[name]);
    return Value::object(all);
}

// Of objects only what is not the same in the other one.
Value unlike(const Value& one, const Value& other) {
    // Lists and plain values are taken whole; only objects are reduced to the fields that differ.
    // That is enough for restored, which looks up just the recorded fields.
    if (!one.isObject()) return one;
    std::vector<Value::Entry> all;
    for (const auto& [key, value] : one.entries())
        if (const Value there = other[key.toString()]; value.toJson() != there.toJson())
            all.push_back({key, unlike(value, there)});
    return Value::object(all);
}

// The day is compared as well as the moment, since another time zone can set the day back while
// the moment goes on.
bool isBefore(const Value& clock, const Value& other) {
    return clock["at"].toLong() < other["at"].toLong() || clock["day"].toLong() < other["day"].toLong();
}

constexpr const char *nobodys = "*", *lastClock = "clock", *setBack = "setBack";

// The names of players are no names of times.
Value allMoved(const Value& accounts, const Value& from, const Value& to) {
    std::vector<Value::Entry> all = accounts.entries();
    // Each account starts its own search for names, or a player called "gifts" would have all
    // numbers treated as times.
    for (auto& [name, account] : all) account = moved(account, from, to);
    return Value::object(all);
}

}  // namespace

Value clockNow() {
    return Value::object({{"at", moment()}, {"day", today()}});
}

Value inTime(const Value& accounts) {
    const Value now = clockNow(), shared = accounts[nobodys], last = shared[lastClock];
    // Without a saved clock, as on the first run, there is nothing to compare with and nothing is
    // moved.
    const bool back = !last.isNull() && isBefore(now, last);
    std::vector<Value> steps;  // each went back further than those before it
    if (shared[setBack].isList())
        for (const Value& step : shared[setBack]) steps.push_back(step);
    // The steps are taken out first, so that the times recorded in them are not shifted or
    // restored with the accounts.
    Value all = accounts.with({{nobodys, shared.with({{setBack, Value()}})}});
    // If the clock has just gone back, what counts is how far it had come before. Set back from
    // 1000 to 400 and then from 700 to 200, it leaves steps from 1000 and 700; at 750 only the
    // second is undone, at 1000 the first as well. The latest must go first, as it was made on top
    // of the others.
    for (; !steps.empty() && !isBefore(back ? last : now, steps.back()["from"]); steps.pop_back())
        all = restored(all, steps.back()["before"], steps.back()["moved"]);
    if (back) {
        // The new accounts are computed from the old ones before the exchange, so both are at hand
        // for the comparison.
        const Value before = std::exchange(all, allMoved(all, last, now));
        // Both sides are needed later: "moved" to see what was left alone, "before" to put it
        // back.
        steps.push_back(
            Value::object({{"from", last}, {"before", unlike(before, all)}, {"moved", unlike(all, before)}}));
    }
    return steps.empty() ? all : all.with({{nobodys, all[nobodys].with({{setBack, steps}})}});
}

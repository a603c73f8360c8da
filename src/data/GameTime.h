#pragma once
#include <ctime>
#include <string>

#include "data/Json.h"
#include "engine/Clock.h"

// The server's clock, by which everything in the game begins and ends. Until the first heartbeat it is the phone's own.
class GameTime {
public:
    void setServerTime(double serverSeconds) { offsetSeconds_ = serverSeconds - theClock().unixSeconds(); }
    double now() const { return theClock().unixSeconds() + offsetSeconds_; }       // seconds since 1970
    double secondsUntil(double unixSeconds) const { return unixSeconds - now(); }  // below 0 once it has passed
    std::tm localTime(double unixSeconds) const;                                   // as the phone's clock would show it
    std::tm localTime() const { return localTime(now()); }

private:
    double offsetSeconds_ = 0;
};

inline GameTime& gameTime() {
    return context().service<GameTime>();
}

// A date in seconds since 1970. Some servers send seconds and others milliseconds, for the same key.
double unixSecondsFrom(const Json& value);

// When something begins or ends, as servers tell it: a date of their clock, or how long it is still to come. The latter
// stays right when a heartbeat corrects the clock.
class TimePoint {
public:
    TimePoint() = default;                                            // long ago
    TimePoint(double unixSeconds) : TimePoint(unixSeconds, false) {}  // in server time
    static TimePoint in(const Json& seconds) { return {theClock().unixSeconds() + seconds.toDouble(), true}; }

    double secondsLeft() const {
        return byPhoneClock_ ? unixSeconds_ - theClock().unixSeconds() : gameTime().secondsUntil(unixSeconds_);
    }  // below 0: it is over
    bool hasPassed() const { return secondsLeft() <= 0; }
    friend bool operator==(const TimePoint&, const TimePoint&) = default;

private:
    TimePoint(double unixSeconds, bool byPhoneClock) : unixSeconds_(unixSeconds), byPhoneClock_(byPhoneClock) {}

    double unixSeconds_ = 0;
    bool byPhoneClock_ = false;  // by the phone's clock, which may be wrong but runs on
};

bool isToday(const TimePoint& timePoint);  // by the phone's calendar

// A time that is left, rounded up so that 00:00:00 means over: 01:02:03, 62:03, 01小时02分03秒,
// 01时02分03秒 or 2天01:02:03.
enum class DurationFormat { HoursMinutesSeconds, MinutesSeconds, LongUnits, ShortUnits, DaysAndTime };
std::string durationText(double seconds, DurationFormat format = DurationFormat::HoursMinutesSeconds);
std::string currentTimeText();  // 16:53

#pragma once
#include <ctime>
#include <string>

#include "data/Json.h"
#include "engine/Clock.h"

// The server's clock, by which everything in the game begins and ends. It equals the phone's clock until the first
// heartbeat corrects it.
class ServerClock {
public:
    void setServerTime(double serverUnixSeconds) { offsetSeconds_ = serverUnixSeconds - theClock().unixSeconds(); }
    double now() const { return theClock().unixSeconds() + offsetSeconds_; }  // in seconds since 1970
    double secondsUntil(double unixSeconds) const { return unixSeconds - now(); }
    // Converts to the time zone of the phone.
    std::tm timeInPhoneZone(double unixSeconds) const;
    std::tm timeInPhoneZone() const { return timeInPhoneZone(now()); }

private:
    double offsetSeconds_ = 0;
};

inline ServerClock& serverClock() {
    return context().service<ServerClock>();
}

// Reads a date in seconds since 1970. Some servers send milliseconds for the same key; these are converted.
double unixSecondsFrom(const Json& value);

// When something begins or ends. Servers send either a date by their clock, or the seconds until then. The latter are
// counted by the phone's clock, so that corrections of the server's clock don't move them.
class TimePoint {
public:
    TimePoint() = default;  // long ago
    explicit TimePoint(double unixSeconds) : TimePoint(unixSeconds, false) {}
    static TimePoint in(const Json& seconds) { return {theClock().unixSeconds() + seconds.toDouble(), true}; }

    // The result is negative once the time has passed.
    double secondsFromNow() const {
        return byPhoneClock_ ? unixSeconds_ - theClock().unixSeconds() : serverClock().secondsUntil(unixSeconds_);
    }
    bool hasPassed() const { return secondsFromNow() <= 0; }
    friend bool operator==(const TimePoint&, const TimePoint&) = default;

private:
    TimePoint(double unixSeconds, bool byPhoneClock) : unixSeconds_(unixSeconds), byPhoneClock_(byPhoneClock) {}

    double unixSeconds_ = 0;
    bool byPhoneClock_ = false;
};

bool isTodayInPhoneZone(const TimePoint& timePoint);

enum class DurationFormat {
    HoursMinutesSeconds,  // 01:02:03
    MinutesSeconds,       // 62:03
    LongUnits,            // 01小时02分03秒
    ShortUnits,           // 01时02分03秒
    DaysAndTime,          // 2天01:02:03
};
// Rounds up to whole seconds, so that a countdown shows 00:00:00 only when it is over.
std::string durationText(double seconds, DurationFormat format = DurationFormat::HoursMinutesSeconds);
std::string currentHourMinuteText();  // 16:53

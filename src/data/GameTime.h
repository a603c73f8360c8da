#pragma once
#include <ctime>
#include <string>

#include "data/Value.h"
#include "engine/Clock.h"

// The server's clock, by which everything in the game begins and ends. Until the first heartbeat it is the phone's own.
class GameTime {
public:
    void set(double serverSeconds) { ahead_ = serverSeconds - theClock().date(); }
    double now() const { return theClock().date() + ahead_; }     // seconds since 1970
    double until(double moment) const { return moment - now(); }  // below 0 once it has passed
    std::tm local(double moment) const;                           // as the phone's clock would show it
    std::tm local() const { return local(now()); }

private:
    double ahead_ = 0;
};

inline GameTime& gameTime() {
    return context().service<GameTime>();
}

// A date in seconds since 1970. Some servers send seconds and others milliseconds, for the same key.
double dateOf(const Value& told);

// When something begins or ends, as servers tell it: a date of their clock, or how long it is still to come. The latter
// stays right when a heartbeat corrects the clock.
class Moment {
public:
    Moment() = default;                           // long ago
    Moment(double date) : Moment(date, false) {}  // in server time
    static Moment in(const Value& seconds) { return {theClock().date() + seconds.toDouble(), true}; }

    double left() const { return own_ ? date_ - theClock().date() : gameTime().until(date_); }  // below 0: it is over
    bool over() const { return left() <= 0; }
    friend bool operator==(const Moment&, const Moment&) = default;

private:
    Moment(double date, bool own) : date_(date), own_(own) {}

    double date_ = 0;
    bool own_ = false;  // by the phone's clock, which may be wrong but runs on
};

bool isToday(const Moment& moment);  // by the phone's calendar

// A time that is left, rounded up so that 00:00:00 means over: 01:02:03, 62:03, 01小时02分03秒,
// 01时02分03秒 or 2天01:02:03.
enum class TimeStyle { Hours, Minutes, Words, Signs, Days };
std::string timeText(double seconds, TimeStyle style = TimeStyle::Hours);
std::string clockText();  // 16:53

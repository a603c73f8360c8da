#pragma once
#include <ctime>
#include <string>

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

// A time that is left, rounded up so that 00:00:00 means over: 01:02:03, 62:03 or 01小时02分03秒.
enum class TimeStyle { Hours, Minutes, Words };
std::string timeText(double seconds, TimeStyle style = TimeStyle::Hours);
std::string clockText();  // 16:53

#pragma once
#include "engine/Context.h"

// Two times. Game time makes every step and stands still in the background; real time goes on, as countdowns need it.
// Stepped (offscreen, and in tests) both move only when the frame loop says so.
class Clock {
public:
    Clock();
    double gameSeconds() const { return gameSeconds_; }  // seconds since the start, without those in the background
    double realSeconds() const { return realSeconds_; }  // seconds since the start
    double unixSeconds() const { return startUnixSeconds_ + realSeconds_; }  // seconds since 1970
    void advance(double elapsedGameSeconds, double elapsedRealSeconds);

private:
    double gameSeconds_ = 0, realSeconds_ = 0, startUnixSeconds_;
};

inline Clock& theClock() {
    return context().service<Clock>();
}

#pragma once
#include "engine/Context.h"

// Game time drives actions and stands still in the background. Real time always passes, as countdowns need it.
// Offscreen and in tests, both pass only as fast as the frames do.
class Clock {
public:
    Clock();
    double gameSecondsSinceStart() const { return gameSeconds_; }
    double realSecondsSinceStart() const { return realSeconds_; }
    double unixSeconds() const { return startUnixSeconds_ + realSeconds_; }
    void addElapsedTime(double elapsedGameSeconds, double elapsedRealSeconds);

private:
    double gameSeconds_ = 0, realSeconds_ = 0, startUnixSeconds_;
};

inline Clock& theClock() {
    return context().service<Clock>();
}

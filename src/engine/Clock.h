#pragma once
#include "engine/Context.h"

// Two times. Game time makes every step and stands still in the background; real time goes on, as countdowns need it.
// Stepped (offscreen, and in tests) both move only when the frame loop says so.
class Clock {
public:
    Clock();
    double game() const { return game_; }          // seconds since the start, without those in the background
    double real() const { return real_; }          // seconds since the start
    double date() const { return date_ + real_; }  // seconds since 1970
    void advance(double game, double real);

private:
    double game_ = 0, real_ = 0, date_;
};

inline Clock& theClock() {
    return context().service<Clock>();
}

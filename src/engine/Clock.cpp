/*
 * Sums up the elapsed times that it is given. The system clock is read only in the constructor,
 * and only if the override is 0.
 */
#include "engine/Clock.h"

#include <chrono>

Clock::Clock() : startUnixSeconds_(context().options.startUnixSecondsOverride) {
    using namespace std::chrono;
    if (startUnixSeconds_ == 0) startUnixSeconds_ = duration<double>(system_clock::now().time_since_epoch()).count();
}

void Clock::addElapsedTime(double elapsedGameSeconds, double elapsedRealSeconds) {
    gameSeconds_ += elapsedGameSeconds;
    realSeconds_ += elapsedRealSeconds;
}

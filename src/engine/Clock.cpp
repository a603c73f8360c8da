#include "engine/Clock.h"

#include <chrono>

Clock::Clock() : date_(context().options.now) {
    using namespace std::chrono;
    if (date_ == 0) date_ = duration<double>(system_clock::now().time_since_epoch()).count();
}

void Clock::advance(double game, double real) {
    game_ += game;
    real_ += real;
}

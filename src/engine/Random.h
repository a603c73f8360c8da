#pragma once
#include <random>

#include "engine/Context.h"

// All chance comes from here, so that a seed repeats a run.
class Random {
public:
    Random() : engine_(context().options.seed ? context().options.seed : std::random_device{}()) {}
    int between(int least, int most) { return std::uniform_int_distribution<int>(least, most)(engine_); }
    double between(double least, double most) { return std::uniform_real_distribution<double>(least, most)(engine_); }

private:
    std::mt19937 engine_;
};

inline Random& theRandom() {
    return context().service<Random>();
}

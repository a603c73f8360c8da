#pragma once
#include <random>

#include "engine/Context.h"

// The source of random numbers. The noise within effects, pictures and sounds is computed from seeds instead. The
// option `randomSeed` makes a run repeatable.
class Random {
public:
    Random() : generator_(context().options.randomSeed ? context().options.randomSeed : std::random_device{}()) {}
    // Both limits are possible results.
    int between(int minimum, int maximum) { return std::uniform_int_distribution<int>(minimum, maximum)(generator_); }
    double between(double minimum, double maximum) {
        return std::uniform_real_distribution<double>(minimum, maximum)(generator_);
    }

private:
    std::mt19937 generator_;
};

inline Random& theRandom() {
    return context().service<Random>();
}

#pragma once
#include <random>

#include "data/Value.h"

// What is wrong with answers.
enum class Spoilt {
    Parts,       // here and there, or nothing arrives
    EmptyLists,  // nothing stands in any list
    ShortLists,  // the last entry of each is missing
};

// An answer in which some parts are not what they should be: what a client has to live with.
Value spoilt(const Value& good, std::mt19937& random);
Value withLists(Spoilt how, const Value& good);

#pragma once
#include <random>

#include "data/Value.h"

// An answer in which some parts are not what they should be: what a client has to live with.
Value spoilt(const Value& good, std::mt19937& random);

#pragma once
#include <vector>

#include "data/Value.h"

int pointsOf(const Value& manual);                // that were studied, on all of its floors
std::vector<Value> givenBy(const Value& manual);  // by property, as replies list it

#pragma once
#include <vector>

#include "data/Value.h"

int pointsOf(const Value& manual);                    // that were studied, on all of its floors
std::vector<Value> studiedWith(const Value& manual);  // all that this has taken: [{"t", "id", "n"}]
std::vector<Value> givenBy(const Value& manual);      // by property, as replies list it

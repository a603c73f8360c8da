#pragma once
#include <vector>

#include "standin/Account.h"

std::vector<Value> firstTalents(const Value& card);           // a new hero's
std::vector<Value> materialsFor(const Value& hero, int cls);  // what the step to a class takes: [{"t", "id", "n"}]
std::vector<Value> trainedWith(const Value& hero);            // all that this has taken

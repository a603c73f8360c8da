#pragma once
#include <utility>
#include <vector>

#include "data/Value.h"

// What a book of martial arts gives to its reader, as it is told: shares of his life, attack and both defences.
std::vector<Value> rateOf(const Value& book);

// What it gives besides, by property: for being refined, and for the levels it has reached.
std::vector<std::pair<int, double>> extrasOf(const Value& book);

std::vector<Value> refinedWith(const Value& book);  // the silver and the materials of all its steps

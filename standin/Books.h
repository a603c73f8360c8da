#pragma once
#include <utility>
#include <vector>

#include "data/Json.h"

// What a book of martial arts gives to its reader, as it is told: shares of his life, attack and both defences.
std::vector<Json> bookRates(const Json& book);

// What it gives besides, by property: for being refined, and for the levels it has reached.
std::vector<std::pair<int, double>> bookBonuses(const Json& book);

std::vector<Json> refiningCosts(const Json& book);  // the silver and the materials of all its steps

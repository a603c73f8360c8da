#pragma once
#include <utility>
#include <vector>

#include "data/Json.h"

// The shares of health, attack and both defences that a book adds, in the order of replies.
std::vector<Json> bookRates(const Json& book);

// Further bonuses of a book, for its refining and its level.
std::vector<std::pair<int, double>> bookBonuses(const Json& book);

// The silver and materials of all refining steps so far.
std::vector<Json> refiningCosts(const Json& book);

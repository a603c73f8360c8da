#pragma once
#include <vector>

#include "standin/Account.h"

std::vector<Json> initialTalents(const Json& heroRow);        // a new hero's
std::vector<Json> rankMaterials(const Json& hero, int rank);  // what the step to a class takes: [{"t", "id", "n"}]
std::vector<Json> trainingCosts(const Json& hero);            // all that this has taken

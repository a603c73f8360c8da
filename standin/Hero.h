#pragma once
#include <vector>

#include "standin/Account.h"

// The talents of a hero without any training.
std::vector<Json> initialTalents(const Json& heroRow);
// The materials for reaching a rank: [{"t", "id", "n"}].
std::vector<Json> rankMaterials(const Json& hero, int rank);
// All that was spent on the hero.
std::vector<Json> trainingCosts(const Json& hero);

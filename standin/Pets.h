#pragma once
#include "standin/BonusSum.h"

// A pet with all that follows from its level, its class and its hero: what it is worth, and the skills that it has.
Json petWithDerivedValues(const Json& pet);
Bonuses petBonuses(const Json& pet);                  // to its hero
std::vector<Json> petTrainingCosts(const Json& pet);  // all that it has taken

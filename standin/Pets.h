#pragma once
#include "standin/BonusSum.h"

// Adds the values and skills that follow from a pet's level, rank and hero.
Json petWithDerivedValues(const Json& pet);
// The bonuses for the pet's hero.
Bonuses petBonuses(const Json& pet);
// All that was spent on the pet.
std::vector<Json> petTrainingCosts(const Json& pet);

#pragma once
#include <string>
#include <vector>

#include "data/Owned.h"

// Most pets have a fate that counts when they go with certain heroes, and grows with the pet's class.
std::string petFate(int pet, int cls, bool described = true);  // "" without one
std::vector<int> petsFor(int card);                            // whose fate names this hero
std::string petHint(const Thing& hero);  // for one without a pet: whom to look for, and what that would bring

// Pets grow by feeding on others.
long long feedValueOfPet(const Owned& pet);  // the experience that it gives
long long expToTop(const Owned& pet);        // that it can still take: no pet outgrows its master

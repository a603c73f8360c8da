#pragma once
#include "standin/Worth.h"

// A pet with all that follows from its level, its class and its hero: what it is worth, and the skills that it has.
Value grownPet(const Value& pet);
Gifts petGives(const Value& pet);                 // to its hero
std::vector<Value> raisedWith(const Value& pet);  // all that it has taken

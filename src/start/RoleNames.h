#pragma once
#include <string>

std::string randomRoleName(int characterCardId);  // for a man (1) or a woman (2), from the tables of names

// What is wrong with a name that a player wants to have, for the player to read; "" if it may be used. A drawn one is
// not searched for blocked words.
std::string nameProblem(const std::string& name, bool isRandom);

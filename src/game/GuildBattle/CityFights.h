#pragma once
#include <string>

#include "data/Value.h"

class CityScreen;

// Who can be attacked in the city, as requests name them.
enum class CityFight { Defender = 1, Beast };

struct CityOpponent {
    CityFight kind;
    Value id = {};  // the others are a defender's
    std::string name = {};
    long long power = 0;
};

// Lets the player choose his heroes, and fight. Whatever fails on the way, the screen asks how things are now.
void attack(CityScreen& asking, const CityOpponent& opponent);

#pragma once
#include <string>

#include "data/Json.h"

class CityBattleScene;

// Who can be attacked in the city, as requests name them.
enum class CityOpponentKind { Defender = 1, Beast };

struct CityOpponent {
    CityOpponentKind kind;
    Json id = {};  // the others are a defender's
    std::string name = {};
    long long power = 0;
};

// Lets the player choose his heroes, and fight. Whatever fails on the way, the screen asks how things are now.
void startCityFight(CityBattleScene& screen, const CityOpponent& opponent);

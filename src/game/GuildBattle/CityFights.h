#pragma once
#include <string>

#include "data/Json.h"

class BaseCityBattleScene;

// Requests use these numbers.
enum class CityOpponentKind { Defender = 1, Beast };

struct CityOpponent {
    CityOpponentKind kind;
    // These three describe a defender; the beast has none of them.
    Json defenderRoleId = {};
    std::string name = {};
    long long power = 0;
};

// Lets the player choose heroes and then fights. `screen` fetches its data again afterwards, also if the fight fails.
void chooseHeroesForCityFight(BaseCityBattleScene& screen, const CityOpponent& opponent);

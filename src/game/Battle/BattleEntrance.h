#pragma once
#include "game/Battle/BattleField.h"

// How the two sides come to face each other. The numbers are those of the stages' tables; an unknown one is the first.

enum class Arrival { AtOnce = 1, OneByOne, Flash, Fan };
enum class Approach { Waiting = 1, March, Descent, Flash };  // `March`: one's own side walks on, over the ground

// One's own cards take their places. `landed` is told of each that comes by itself, and lets the next one come.
void arrive(BattleField& field, Arrival kind, const std::function<void(int place, Scope::Handler next)>& landed,
            Scope::Handler done);

// The enemies take theirs.
void approach(BattleField& field, Approach kind, Scope::Handler done);

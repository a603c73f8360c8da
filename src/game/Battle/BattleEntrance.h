#pragma once
#include "game/Battle/BattleField.h"

// How the two sides come to face each other. The numbers are those of the stages' tables; an unknown one is the first.

enum class PlayerEntrance { AllTogether = 1, OneByOne, Flash, Fan };
enum class EnemyEntrance {
    AlreadyThere = 1,
    PlayerMarches,
    Descend,
    Flash
};  // `PlayerMarches`: one's own side walks on, over the ground

// One's own cards take their places. `landed` is told of each that comes by itself, and lets the next one come.
void playPlayerEntrance(BattleField& field, PlayerEntrance kind,
                        const std::function<void(int place, Scope::Handler next)>& onCardLanded, Scope::Handler then);

// The enemies take theirs.
void playEnemyEntrance(BattleField& field, EnemyEntrance kind, Scope::Handler then);

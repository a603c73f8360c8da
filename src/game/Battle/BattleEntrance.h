#pragma once
#include "game/Battle/BattleField.h"

// The numbers of both enumerations are those in the tables of stages. Unknown numbers count as the first value.

enum class PlayerEntrance { AllTogether = 1, OneByOne, Flash, Fan };

// With `PlayerMarches` the player's side walks forward to the enemies while the ground moves below it.
enum class EnemyEntrance { AlreadyThere = 1, PlayerMarches, Descend, Flash };

// With `OneByOne`, `onCardLanded` is called for each card with its cell, and has to call `next` before the next card
// can land.
void playPlayerEntrance(BattleField& field, PlayerEntrance kind,
                        const std::function<void(int cell, Scope::Handler next)>& onCardLanded, Scope::Handler then);

void playEnemyEntrance(BattleField& field, EnemyEntrance kind, Scope::Handler then);

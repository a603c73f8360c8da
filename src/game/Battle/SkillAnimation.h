#pragma once
#include <set>

#include "game/Battle/BattleField.h"

// Plays a skill as the tables tell it: cards move, effects fly and land the blows. However its script is written, every
// blow counts, and `done` comes once, when all stand in their places again.
void playSkill(BattleField& field, const SkillBeat& skill, Scope::Handler then);

// Adds the pictures that skills will need, so that they can be drawn before the fight.
void collectSkillPictures(const BattleRecord& record, std::set<std::string>& pictures);

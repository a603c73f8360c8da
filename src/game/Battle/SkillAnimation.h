#pragma once
#include <set>

#include "game/Battle/BattleField.h"

// Plays the animation of a skill by the scripts in the tables. All hits take effect even if the script is incomplete.
// `then` is called once, after all cards have returned to their cells.
void playSkillAndApplyHits(BattleField& field, const SkillBeat& skill, Scope::Handler then);

// Adds the pictures that the animations of the fight need, so that they can be drawn before it begins.
void addFightPictureNames(const BattleRecord& record, std::set<std::string>& pictureNames);

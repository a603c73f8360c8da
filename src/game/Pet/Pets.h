#pragma once

#include "data/Owned.h"
#include "data/Pets.h"
#include "engine/List.h"
#include "game/Player/Sale.h"
#include "ui/ChangeView.h"

// The player's own pets live in player().pets(), their souls in player().items(BAG_TYPE::chongwu_suipian). This is what
// their screens know of them besides.
List<Ware> petsToSell();

Owned petOfKind(int kind);                                         // as a new one will be
int highestLevelOf(const Owned& pet);                              // it cannot outgrow its master
long long expAfter(int level, int stars);                          // that takes it to the next one
List<Change> valuesOf(const Owned& pet, const Value& gains = {});  // life, attack and both defences

// The step to the next level of a skill.
struct SkillStep {
    static constexpr int highest = 40;

    SkillStep(const PetSkill& skill);
    bool isLast() const { return petLevel == 0; }

    Change value;      // what the skill gives
    int petLevel = 0;  // that the pet needs; 0: there are no more steps
    long long silver = 0, items = 0;
};

// As the servers tell a pet after it has grown.
void petGrew(const ObjectId& object, const Value& now);

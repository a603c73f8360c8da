#pragma once

#include "data/OwnedItem.h"
#include "data/Pets.h"
#include "engine/List.h"
#include "game/Player/Sale.h"
#include "ui/ChangeView.h"

// The player's own pets live in player().pets(), their souls in player().items(BAG_TYPE::chongwu_suipian). This is what
// their screens know of them besides.
List<SellableItem> sellablePets();

OwnedItem newPet(int petId);                                                   // as a new one will be
int maxPetLevel(const OwnedItem& pet);                                         // it cannot outgrow its master
long long petLevelExperience(int level, int stars);                            // that takes it to the next one
List<PropertyChange> petValues(const OwnedItem& pet, const Json& gains = {});  // life, attack and both defences

// The step to the next level of a skill.
struct PetSkillLevelUp {
    static constexpr int maxLevel = 40;

    PetSkillLevelUp(const PetSkillItem& skill);
    bool isMaxLevel() const { return minPetLevel == 0; }

    PropertyChange value;  // what the skill gives
    int minPetLevel = 0;   // that the pet needs; 0: there are no more steps
    long long silverCost = 0, itemCost = 0;
};

// As the servers tell a pet after it has grown.
void applyPetGrowth(const InstanceId& instanceId, const Json& now);

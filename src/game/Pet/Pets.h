#pragma once

#include "data/OwnedItem.h"
#include "data/Pets.h"
#include "engine/List.h"
#include "game/Player/Sale.h"
#include "ui/ChangeView.h"

// Rules for the growth and the sale of pets. The player's pets themselves are in `player().pets()`.
List<SaleOrFoodItem> sellablePets();

OwnedItem makePreviewPet(int petId);
// A pet cannot have a higher level than the player.
int currentMaxPetLevel(const OwnedItem& pet);
// Returns the experience from this level to the next one.
long long experienceToNextPetLevel(int level, int stars);
// Returns life, attack and both defences.
List<PropertyChange> petPropertyChanges(const OwnedItem& pet, const Json& gains = {});

// The next level of a pet's skill with its costs.
struct PetSkillLevelUp {
    static constexpr int maxLevel = 40;

    PetSkillLevelUp(const PetSkillState& skill);
    bool isMaxLevel() const { return minPetLevel == 0; }

    PropertyChange propertyChange;
    // This is 0 if the skill has its highest level.
    int minPetLevel = 0;
    long long silverCost = 0, neededItemCount = 0;
};

// Takes over the state of a pet from a reply.
void applyPetGrowth(const InstanceId& instanceId, const Json& petReply);

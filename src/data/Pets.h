#pragma once
#include <string>

#include "data/OwnedItem.h"
#include "engine/List.h"

struct PetFateTextOptions {
    bool showsCondition = true;   // The text begins with the heroes.
    bool mergesDefences = false;  // Physical and magic defence are shown as one value.
};
// Describes the bonus that a pet brings when it fights with certain heroes. The text is empty for pets without a fate.
std::string petFateText(int petId, int petRank, const PetFateTextOptions& options = {});

// The pets whose fate names this hero.
List<int> petIdsWithFateFor(int heroId);

// Says which pets would suit a hero who has none.
std::string suitablePetsHint(const Item& hero);

// Some rows of the pet table are not pets, but pills that feed pets.
bool isPetFood(const Item& pet);

struct PetSkillState : Item {
    int level = 1;
    int unlockRankIfLocked = 0;  // the rank at which the pet learns the skill, or 0 if the pet has it
};
List<PetSkillState> learntAndLockedPetSkills(const OwnedItem& pet);
// In the unit of `signedPropertyValueText`.
double petSkillPropertyValue(const PetSkillState& skill);

// The experience that a pet can still take. The player's level limits the level of pets.
long long experienceToAllowedMaxLevel(const OwnedItem& pet);

#pragma once
#include <string>

#include "data/OwnedItem.h"
#include "engine/List.h"

// Most pets have a fate that counts when they go with certain heroes, and grows with the pet's class. Without one the
// text is empty; `joined` tells both defences under one name.
std::string petFateText(int petId, int petRank, bool withDescription = true, bool mergesDefences = false);
List<int> petIdsForHero(int heroCardId);       // whose fate names this hero
std::string missingPetHint(const Item& hero);  // for one without a pet: whom to look for, and what that would bring

// Pills of experience lie among the pets, but only feed them.
bool isPetFood(const Item& pet);

// One of the skills of a pet. They come with its classes.
struct PetSkillItem : Item {
    int level = 1;
    int unlockRank = 0;  // the class that brings it; 0: the pet has it
};
List<PetSkillItem> petSkills(const OwnedItem& pet);
double petSkillPropertyValue(const PetSkillItem& skill);  // as other things tell that property

long long experienceToMaxLevel(
    const OwnedItem& pet);  // the experience that it can still take: no pet outgrows its master

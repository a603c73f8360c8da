#pragma once
#include <string>

#include "data/Owned.h"
#include "engine/List.h"

// Most pets have a fate that counts when they go with certain heroes, and grows with the pet's class. Without one the
// text is empty; `joined` tells both defences under one name.
std::string petFate(int pet, int cls, bool described = true, bool joined = false);
List<int> petsFor(int card);             // whose fate names this hero
std::string petHint(const Thing& hero);  // for one without a pet: whom to look for, and what that would bring

// Pills of experience lie among the pets, but only feed them.
bool onlyFeeds(const Thing& pet);

// One of the skills of a pet. They come with its classes.
struct PetSkill : Thing {
    int level = 1;
    int opensAt = 0;  // the class that brings it; 0: the pet has it
};
List<PetSkill> skillsOf(const Owned& pet);
double petSkillValue(const PetSkill& skill);  // as other things tell that property

long long expToTop(const Owned& pet);  // the experience that it can still take: no pet outgrows its master

#pragma once
#include "data/Owned.h"
#include "ui/Popup.h"

// A single skill of a pet. Those of the player's own pets are raised here; what has changed is up to date by the time
// it is closed.
class PetSkillBox : public Popup {
public:
    struct Options {
        Owned pet;
        int skill;
        bool foreign = false;  // another player's: to be looked at
    };
    explicit PetSkillBox(Options options);
};

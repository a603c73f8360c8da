#pragma once
#include "data/OwnedItem.h"
#include "ui/Popup.h"

// A single skill of a pet. Those of the player's own pets are raised here; what has changed is up to date by the time
// it is closed.
class PetSkillPopup : public Popup {
public:
    struct Options {
        OwnedItem pet;
        int skillIndex;
        bool isForeign = false;  // another player's: to be looked at
    };
    explicit PetSkillPopup(Options options);
};

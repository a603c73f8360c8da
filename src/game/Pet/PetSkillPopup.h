#pragma once
#include "data/OwnedItem.h"
#include "ui/Popup.h"

// Shows one skill of a pet. Skills of the player's own pets can be upgraded here, which also updates the list of pets.
class PetSkillPopup : public Popup {
public:
    struct Options {
        OwnedItem pet;
        int skillId;
        bool isReadOnly = false;
    };
    explicit PetSkillPopup(Options options);
};

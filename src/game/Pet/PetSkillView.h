#pragma once
#include "data/ItemStack.h"
#include "data/Pets.h"
#include "data/Player.h"
#include "ui/UiController.h"

// Shows one skill of a pet at its current and next level. Skills of the player's own pets can be upgraded here.
class PetSkillView : public Widget, public UiController {
public:
    struct Options {
        OwnedItem pet;
        // The record of another player's pet has to be complete.
        bool isReadOnly = false;
        // This is called after an upgrade, and after a lost reply that may have been one.
        Handler onSkillMayHaveChanged = {};
    };
    PetSkillView(Size size, Options options);

    void showSkill(int skillId);

private:
    OwnedItem pet() const;
    PetSkillState skill() const;
    void refresh();
    void refetchOwnedLevelUpItems();
    void upgradeSkill();

    const OwnedItem petAtCreation_;
    const bool isReadOnly_;
    const Handler onSkillMayHaveChanged_;
    int skillId_ = 0;
    // The servers tell which item it is and how many the player owns.
    ItemStack ownedLevelUpItems_;
};

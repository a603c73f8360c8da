#pragma once
#include "data/Pets.h"
#include "data/Player.h"
#include "ui/CostView.h"
#include "ui/Screen.h"

// Shows one skill of a pet at its current and next level. Skills of the player's own pets can be upgraded here.
class PetSkillView : public Widget, public Screen {
public:
    // The record of another player's pet has to be complete. `onTaught` is called after an upgrade, and after a lost
    // reply that may have been one.
    PetSkillView(Size size, OwnedItem pet, bool isForeign, Handler onTaught = {});

    void showSkill(int skillIndex);

private:
    OwnedItem pet() const;
    PetSkillItem skill() const;
    void refresh();
    void refetchSkill();
    void teachSkill();

    const OwnedItem pet_;
    const bool isForeign_;
    const Handler onTaught_;
    int skillIndex_ = 0;
    // The item and its count come from the server; `refresh` adds the needed number.
    ItemCost levelUpCost_;
};

#pragma once
#include "data/Pets.h"
#include "data/Player.h"
#include "ui/CostView.h"
#include "ui/Screen.h"

// One skill of a pet: what it gives now and at its next level. The player's own pets learn more here.
class PetSkillView : public Widget, public Screen {
public:
    // Of another player's pet everything stands in its record. `taught` comes once a skill has reached its next
    // level, or may have.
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
    ItemCost levelUpCost_;  // what skills are raised with, and how much of it there is
};

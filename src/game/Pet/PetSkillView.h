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
    PetSkillView(Size size, Owned pet, bool foreign, Handler taught = {});

    void show(int skill);

private:
    Owned pet() const;
    PetSkill skill() const;
    void refresh();
    void ask();
    void teach();

    const Owned pet_;
    const bool foreign_;
    const Handler taught_;
    int skill_ = 0;
    Cost food_;  // what skills are raised with, and how much of it there is
};

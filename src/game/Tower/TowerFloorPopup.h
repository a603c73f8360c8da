#pragma once
#include "game/Player/Squad.h"
#include "ui/Popup.h"

// Shows the guardian of a floor and leads to the fight.
class TowerFloorPopup : public Popup {
public:
    explicit TowerFloorPopup(int floor);

private:
    void checkThenPickHeroes();
    void openHeroPickerAndClose();

    const int floor_;
};

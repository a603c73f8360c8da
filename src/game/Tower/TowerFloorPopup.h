#pragma once
#include "game/Player/Squad.h"
#include "ui/Popup.h"

// Who holds a floor of the tower, and the way to the fight with him.
class TowerFloorPopup : public Popup {
public:
    struct Options {
        int floor;
    };
    explicit TowerFloorPopup(const Options& options);

private:
    void openFight();
    void openHeroPicker();

    const int floor_;
};

#pragma once
#include "ui/Popup.h"

// Shows the boss, the recommended power and the rewards of an elite dungeon, with a button that starts the fight.
class EliteDungeonPopup : public Popup {
public:
    explicit EliteDungeonPopup(int dungeonId);
};

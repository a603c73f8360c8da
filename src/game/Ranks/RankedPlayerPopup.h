#pragma once
#include "game/Contest/Contestant.h"
#include "ui/Popup.h"

// Shows a player from a ranking. From here, the player's line-up and a friend request can be opened.
class RankedPlayerPopup : public Popup {
public:
    explicit RankedPlayerPopup(const Contestant& contestant);
};

#pragma once
#include "ui/Popup.h"

// Shows another player's name, power and heroes in their cells. Buttons without a handler are hidden.
class OpponentPopup : public Popup {
public:
    struct Options {
        std::string title, name;
        long long power = 0;
        // Each hero has "resId", "pos", "star", "cls" and "level", and where wounds last "curLife" and "maxLife".
        Json heroRecords;
        Handler onFight = {}, onChooseHeroes = {}, onFightWithoutWatching = {};
    };
    explicit OpponentPopup(Options options);
};

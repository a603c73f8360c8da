#pragma once
#include "ui/Popup.h"

// Another player's name, power and heroes in their places, and what can be done about him.
class OpponentPopup : public Popup {
public:
    struct Options {
        std::string title = {};
        std::string name;
        long long power = 0;
        Json heroes;  // [{"resId", "pos", "star", "cls", "level"}], those that are wounded with "curLife" and "maxLife"
        Handler onFight = {}, onChooseHeroes = {},
                onFightUnseen = {};  // with the usual heroes, after choosing them, or unseen
    };
    explicit OpponentPopup(Options options);
};

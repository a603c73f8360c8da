#pragma once
#include "ui/Popup.h"

// Another player's name, power and heroes in their places, and what can be done about him.
class OpponentBox : public Popup {
public:
    struct Options {
        std::string title = {};
        std::string name;
        long long power = 0;
        Value
            heroes;  // [{"resId", "pos", "star", "cls", "level"}], those that are wounded with "curLife" and "maxLife"
        Handler fight = {}, choose = {}, fightAtOnce = {};  // with the usual heroes, after choosing them, or unseen
    };
    explicit OpponentBox(Options options);
};

#pragma once
#include "ui/Popup.h"

// Whatever asks for an explanation. The texts stand in the tables, under these numbers.
enum class HelpTopic {
    Smelting = 1,
    Rebirth,
    Roulette,
    Maze,
    Escort,
    Tempering,
    PetDraw = 9,
    PointsShop = 11,
    CardPool,
    PointsPool,
    Fishing = 37,
    CrossServerContest,
    GoldPool,
    GuildBattle,
    Roaming,
};

std::string hintText(int hintId);  // the short ones, which stand on a screen itself

// How something works, in a text that scrolls.
//     openOnce<HelpPopup>({.about = HelpTopic::Tempering});
class HelpPopup : public Popup {
public:
    struct Options {
        HelpTopic topic = {};
        std::string text = {}, title = {};  // instead, where a screen has its own
    };
    explicit HelpPopup(Options options);
};

#pragma once
#include "ui/Popup.h"

// The numbers are rows of the tables with the help texts.
enum class HelpTopic {
    Melting = 1,
    Rebirth,
    PalaceWheel,
    Maze,
    Escort,
    Tempering,
    PetDraw = 9,
    PointsShop = 11,
    CardPool,
    PointsPool,
    Fishing = 37,
    CrossContest,
    GoldPool,
    GuildBattle,
    Roaming,
};

// Returns one of the short hints that are part of a screen.
std::string interfaceText(int textId);

// Explains a feature in a text that scrolls.
//     findOrOpen<HelpPopup>({.topic = HelpTopic::Tempering});
class HelpPopup : public Popup {
public:
    struct Options {
        HelpTopic topic = {};
        // These texts replace those of the topic.
        std::string text = {}, title = {};
    };
    explicit HelpPopup(Options options);
};

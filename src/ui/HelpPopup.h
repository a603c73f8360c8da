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

// Returns a text of the table `data_ui_ui`, such as a hint or the heading of a ranking.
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

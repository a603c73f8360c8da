#pragma once
#include <optional>

#include "data/Modes.h"
#include "data/Player.h"
#include "ui/Ui.h"

// The head of a hero in a list to choose from: quality, trade, level, name and class; perhaps life, and why he cannot
// come.
class HeroHead : public Node {
public:
    struct Look {
        int card = 0, cls = 0, level = 20;  // card 0: an empty place
        std::string name = {};              // of another player's own figure
        std::optional<Amount> life = {};
        HERO_STATE state = HERO_STATE::unselected;
    };
    explicit HeroHead(const Look& look);
    void show(const Look& look);

private:
    void showHero(const Look& look);

    Ui ui_;
};

#pragma once
#include <optional>

#include "data/Modes.h"
#include "data/Player.h"
#include "ui/Ui.h"

// The head of a hero in a list to choose from: quality, trade, level, name and class; perhaps life, and why he cannot
// come.
class HeroHeadView : public Node {
public:
    struct Options {
        int cardId = 0, rank = 0, level = 20;  // card 0: an empty place
        std::string playerName = {};           // of another player's own figure
        std::optional<CappedAmount> life = {};
        HeroSelectionState state = HeroSelectionState::Unselected;
    };
    explicit HeroHeadView(const Options& options);
    void update(const Options& options);

private:
    void showHero(const Options& options);

    Ui ui_;
};

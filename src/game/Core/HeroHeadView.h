#pragma once
#include <optional>

#include "data/Modes.h"
#include "data/Player.h"
#include "ui/Ui.h"

// The head of a hero in lists for choosing one, with quality, job, level, name and rank, and optionally life.
class HeroHeadView : public Node {
public:
    struct Options {
        // 0 is an empty slot, which hides the view.
        int heroId = 0, rank = 0, level = 0;
        // Only figures of other players need a name.
        std::string nameOverride = {};
        std::optional<SoftCappedAmount> life = {};
        HeroSelectionState state = HeroSelectionState::Unselected;
    };
    explicit HeroHeadView(const Options& options);
    void update(const Options& options);

private:
    void showHero(const Options& options);

    Ui ui_;
};

#pragma once

#include "data/Player.h"
#include "data/Reward.h"
#include "engine/List.h"
#include "game/Player/LevelUp.h"
#include "ui/Popup.h"

// How a battle went: what it brought, or where to grow stronger for the next try. It stays until the screen changes, so
// that a way out that fails can be tried again.
class BattleResult : public Popup {
public:
    struct Options {
        bool won = false;
        std::string name = {};         // of the stage
        int grade = 0;                 // how hard it was, from 1 to 7; 0: there is but one way to fight it
        int stars = 0, mostStars = 0;  // of the stage
        List<Reward> coins = {};       // at most three
        List<Reward> things = {};
        bool firstWin = false;  // of this stage at this grade, which may bring more than later ones
        long long power = 0;    // of the line-up; 0: the player's usual one
        int levelBefore = 0;    // with the experience of then; 0: the battle has changed neither
        Amount expBefore = {};
        Handler leave = {};
        Rise::BeforeNews beforeNews = {};
    };
    explicit BattleResult(const Options& options);

protected:
    void back() override;

private:
    void showGains(const Options& options);
    void showExperience(int levelBefore, Amount before);

    Rise rise_{*this};
    const Handler leave_;
    const Rise::BeforeNews beforeNews_;
};

// For the results of all kinds of battles: the word over them, with its sound, and the buttons of "battle/ways", which
// lead to where the player can grow stronger, as far as that is open to him.
void showOutcome(Scope& result, Node& title, bool won);
void showWaysToGrow(Scope& result, Ui& ui);

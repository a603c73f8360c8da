#pragma once

#include "data/ItemStack.h"
#include "data/Player.h"
#include "engine/List.h"
#include "game/Player/LevelUpPopup.h"
#include "ui/Popup.h"

// How a battle went: what it brought, or where to grow stronger for the next try. It stays until the screen changes, so
// that a way out that fails can be tried again.
class BattleResultPopup : public Popup {
public:
    struct Options {
        bool isWon = false;
        std::string stageName = {};       // of the stage
        int difficulty = 0;               // how hard it was, from 1 to 7; 0: there is but one way to fight it
        int stars = 0, maxStars = 0;      // of the stage
        List<ItemStack> currencies = {};  // at most three
        List<ItemStack> items = {};
        bool isFirstWin = false;    // of this stage at this grade, which may bring more than later ones
        long long lineUpPower = 0;  // of the line-up; 0: the player's usual one
        int levelBefore = 0;        // with the experience of then; 0: the battle has changed neither
        CappedAmount experienceBefore = {};
        Handler onLeave = {};
        BattleLevelUp::BeforeNews beforeNews = {};
    };
    explicit BattleResultPopup(const Options& options);

protected:
    void goBack() override;

private:
    void showGains(const Options& options);
    void showExperience(int levelBefore, CappedAmount experienceBefore);

    BattleLevelUp levelUp_{*this};
    const Handler onLeave_;
    const BattleLevelUp::BeforeNews beforeNews_;
};

// For the results of all kinds of battles: the word over them, with its sound, and the buttons of "battle/ways", which
// lead to where the player can grow stronger, as far as that is open to him.
void showOutcomeTitle(Scope& owner, Node& title, bool isWon);
void showWaysToGrow(Scope& owner, Ui& ui);

#pragma once

#include "data/ItemStack.h"
#include "data/Player.h"
#include "engine/List.h"
#include "game/Player/LevelUpPopup.h"
#include "ui/Popup.h"

// Shows the rewards of a won battle or, after a defeat, ways to become stronger. It stays open until the screen
// changes, so that the player can try again if leaving fails.
class BattleResultPopup : public Popup {
public:
    struct Options {
        bool isWon = false;
        std::string stageName = {};
        // The difficulty ranges from 1 to 7; 0 means that the stage has only one.
        int difficultyNumber = 0;
        int shownStars = 0, maxStars = 0;
        // At most three are shown.
        List<ItemStack> currencies = {};
        List<ItemStack> items = {};
        // The first win of a difficulty can give more rewards than later ones.
        bool isFirstWinOfDifficulty = false;
        // With 0, the power of the player's usual line-up is shown.
        long long lineUpPowerOverride = 0;
        // The level before the battle, or 0 if the battle changed neither level nor experience.
        int levelBefore = 0;
        SoftCappedAmount experienceBefore = {};
        Handler leaveBattle = {};
        BattleLevelUp::BeforeFeatureAnnouncements beforeFeatureAnnouncements = {};
    };
    explicit BattleResultPopup(const Options& options);

protected:
    void goBack() override;

private:
    void showGains(const Options& options);
    void showExperience(int levelBefore, SoftCappedAmount experienceBefore);

    BattleLevelUp levelUp_{*this};
    const Handler leaveBattle_;
    const BattleLevelUp::BeforeFeatureAnnouncements beforeFeatureAnnouncements_;
};

// Shows the word for victory or defeat and plays its sound. The results of all kinds of battles use it.
void showOutcomeWithSound(Scope& owner, Node& title, bool isWon);
// Connects the buttons of the layout `battle/ways`, which open screens where the player can become stronger. Buttons of
// locked screens are hidden.
void connectGrowthButtons(Scope& owner, Ui& ui);

#pragma once
#include "data/ItemStack.h"
#include "data/Json.h"
#include "ui/Popup.h"

// Shows a stage of the campaign: its boss, its difficulties and the rewards. The player can fight once or sweep it
// several times, and buy what is missing for that.
class StagePopup : public Popup {
public:
    struct Options {
        int stageId = 0;
        // This is called when the stars or the remaining tries have changed.
        Handler onStageChanged = {};
    };
    explicit StagePopup(Options options);

    void refresh();

private:
    void refreshDifficulty(int difficultyNumber);
    void refetch() override;
    bool checkStamina(int fightCount);
    // Calls `then` if the player has enough stamina and enough space in the bags. Otherwise a popup offers stamina, or
    // shows which bag is full.
    void checkStaminaAndBagsThen(int fightCount, std::function<void()> then);

    void checkThenOpenBattle(int difficultyNumber);
    void checkThenSweep(int difficultyNumber);
    void confirmSkipCooldownThenSweep(int difficultyNumber);
    void offerMoreTries();

    const Options options_;
    const Json stageRow_;
    List<ItemStack> possibleDrops_;
};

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
        Handler onChanged = {};
    };
    explicit StagePopup(Options options);

    void showStage();

private:
    void showDifficulty(int difficulty);
    void refetch() override;
    bool checkStamina(int fightCount);
    // Calls `then` if the player has enough stamina and enough space in the bags. Otherwise a popup offers stamina, or
    // shows which bag is full.
    void checkReadyThen(int fightCount, std::function<void()> then);

    void fight(int difficulty);
    void sweep(int difficulty);
    void confirmSkipCooldown(int difficulty);
    void offerMoreTries();

    const Options options_;
    const Json stageRow_;
    List<ItemStack> possibleDrops_;
};

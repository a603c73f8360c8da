#pragma once
#include "data/ItemStack.h"
#include "data/Json.h"
#include "ui/Popup.h"

// One stage: who waits there, the ways to win it and what each brings, to be fought once or several times in a row.
// Whatever is missing for that can be had from here.
class StagePopup : public Popup {
public:
    struct Options {
        int stage = 0;
        Handler onChanged = {};  // its stars or tries are others now
    };
    explicit StagePopup(Options options);

    void showStage();  // how its field is now

private:
    void showDifficulty(int difficulty);
    void refetch() override;
    bool checkStamina(int fightCount);  // who lacks it is offered some
    // Goes on if the player has that, and room for what they bring; else it helps him to.
    void checkReadyThen(int fightCount, std::function<void()> then);

    void fight(int difficulty);
    void sweep(int difficulty);
    void confirmSkipCooldown(int difficulty);
    void offerMoreTries();

    const Options options_;
    const Json stageRow_;
    List<ItemStack> possibleDrops_;  // what it may bring
};

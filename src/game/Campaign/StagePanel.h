#pragma once
#include "data/Reward.h"
#include "data/Value.h"
#include "ui/Popup.h"

// One stage: who waits there, the ways to win it and what each brings, to be fought once or several times in a row.
// Whatever is missing for that can be had from here.
class StagePanel : public Popup {
public:
    struct Options {
        int stage = 0;
        Handler changed = {};  // its stars or tries are others now
    };
    explicit StagePanel(Options options);

    void show();  // how its field is now

private:
    void showGrade(int grade);
    void renew() override;
    bool hasStamina(int fights);  // who lacks it is offered some
    // Goes on if the player has that, and room for what they bring; else it helps him to.
    void whenReady(int fights, std::function<void()> then);

    void fight(int grade);
    void sweep(int grade);
    void skipRest(int grade);
    void askForTries();

    const Options options_;
    const Value row_;
    List<Reward> drops_;  // what it may bring
};

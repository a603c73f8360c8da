#pragma once
#include "ui/Popup.h"

// The player drinks to the champions with one cup or with many, and gets a reward.
class WinePopup : public Popup {
public:
    struct Options {
        // The number of cups of wine that the player has.
        int ownedCupCount = 0;
        // This is called after the toast. There is one toast per day.
        Handler onDrunk;
    };
    explicit WinePopup(Options options);

private:
    void drinkToChampions(int choiceIndex);

    const Options options_;
};

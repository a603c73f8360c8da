#pragma once
#include "ui/Popup.h"

// The player drinks to the champions with one cup or with many, and gets a reward.
class WinePopup : public Popup {
public:
    struct Options {
        // The number of cups of wine that the player has.
        int ownedCupCount = 0;
        // This is called when the player has drunk to the champions, which is possible once a day.
        Handler onDrunk;
    };
    explicit WinePopup(Options options);

private:
    void drinkAndClose(int cupCountIndex);

    const Options options_;
};

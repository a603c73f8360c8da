#pragma once
#include "ui/Popup.h"

// A cup to the champions, or as many as one can drink, for which they return thanks.
class WinePopup : public Popup {
public:
    struct Options {
        int cupCount = 0;  // that the player has
        Handler onDone;    // it is done, and no other will follow today
    };
    explicit WinePopup(Options options);

private:
    void raiseCup(int cupChoice);

    const Options options_;
};

#pragma once
#include "ui/Popup.h"

// A cup to the champions, or as many as one can drink, for which they return thanks.
class ToastBox : public Popup {
public:
    struct Options {
        int cups = 0;     // that the player has
        Handler toasted;  // it is done, and no other will follow today
    };
    explicit ToastBox(Options options);

private:
    void drink(int way);

    const Options options_;
};

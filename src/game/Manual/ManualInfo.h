#pragma once
#include "data/Owned.h"
#include "ui/Popup.h"

// All about a manual: how far it has been studied, what it gives and teaches. From here the player's own is studied
// further, or leaves its place.
class ManualInfo : public Popup {
public:
    struct Options {
        Owned manual;
        bool foreign = false;                // another player's: to be looked at
        std::function<void()> change = {};   // to another one for its place; then it can also be taken off
        std::function<void()> changed = {};  // it was studied, or is no longer worn
    };
    explicit ManualInfo(Options options);

private:
    void fill();
    void takeOff();

    const Options options_;
};

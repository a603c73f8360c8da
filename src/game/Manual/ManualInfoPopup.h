#pragma once
#include "data/OwnedItem.h"
#include "ui/Popup.h"

// All about a manual: how far it has been studied, what it gives and teaches. From here the player's own is studied
// further, or leaves its place.
class ManualInfoPopup : public Popup {
public:
    struct Options {
        OwnedItem manual;
        bool isForeign = false;                // another player's: to be looked at
        std::function<void()> onReplace = {};  // to another one for its place; then it can also be taken off
        std::function<void()> onChanged = {};  // it was studied, or is no longer worn
    };
    explicit ManualInfoPopup(Options options);

private:
    void showManual();
    void takeOff();

    const Options options_;
};

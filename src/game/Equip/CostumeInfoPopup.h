#pragma once
#include "data/OwnedItem.h"
#include "ui/Popup.h"

// All about a costume of the player's own: what it gives and teaches, and how long it lasts.
class CostumeInfoPopup : public Popup {
public:
    struct Options {
        OwnedItem costume;
        std::function<void()> onReplace = {};  // to another one; then it can also be taken off
        std::function<void()> onChanged = {};  // it is stronger now, or no longer worn
    };
    explicit CostumeInfoPopup(Options options);

private:
    void refresh();
    void takeOff();
    void strengthen();

    const Options options_;
    OwnedItem costume_;
};

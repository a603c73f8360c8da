#pragma once
#include "data/Owned.h"
#include "ui/Popup.h"

// All about a costume of the player's own: what it gives and teaches, and how long it lasts.
class CostumeInfo : public Popup {
public:
    struct Options {
        Owned costume;
        std::function<void()> change = {};   // to another one; then it can also be taken off
        std::function<void()> changed = {};  // it is stronger now, or no longer worn
    };
    explicit CostumeInfo(Options options);

private:
    void refresh();
    void takeOff();
    void strengthen();

    const Options options_;
    Owned costume_;
};

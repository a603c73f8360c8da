#pragma once
#include "data/OwnedItem.h"
#include "ui/Popup.h"

// Shows how far a manual has been studied, its properties and its skill. The player's own manuals can be studied,
// replaced and taken off here.
class ManualInfoPopup : public Popup {
public:
    struct Options {
        OwnedItem manual;
        bool isForeign = false;
        // Without this function, the manual can neither be replaced nor taken off.
        std::function<void()> onReplace = {};
        // This is called after the manual was studied or taken off.
        std::function<void()> onChanged = {};
    };
    explicit ManualInfoPopup(Options options);

private:
    void showManual();
    void takeOffAndClose();

    const Options options_;
};

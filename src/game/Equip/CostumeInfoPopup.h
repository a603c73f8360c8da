#pragma once
#include "data/OwnedItem.h"
#include "ui/Popup.h"

// Shows one of the player's costumes: its properties, its skills and the time until it expires.
class CostumeInfoPopup : public Popup {
public:
    struct Options {
        OwnedItem costume;
        // Without this callback the popup has no buttons for replacing the costume and taking it off.
        std::function<void()> onReplace = {};
        // Called after the costume was strengthened or taken off.
        std::function<void()> onChanged = {};
    };
    explicit CostumeInfoPopup(Options options);

private:
    void refresh();
    void takeOffAndClose();
    void openStrengthening();

    const Options options_;
    OwnedItem costume_;
};

#pragma once
#include "game/Skill/BookGrowth.h"
#include "ui/Popup.h"

// A book of martial arts is refined step by step; each step raises the next of its properties.
class BookRefiningPopup : public Popup {
public:
    struct Options {
        OwnedItem book;
        Json state;  // how far it is and what the next step takes, as the server told
    };
    explicit BookRefiningPopup(Options options);

private:
    void refineOnce();
    void refetchState();  // after a lost answer
    void refresh();
    void showProperty(int lineNumber, const RefinedProperty* property);
    void showGainToast(int refineCount);

    OwnedItem book_;
    Json state_;
    Scope highlightAnimation_{this};
};

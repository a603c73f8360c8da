#pragma once
#include "game/Skill/BookGrowth.h"
#include "ui/Popup.h"

// The player refines a book step by step. Each step raises the next of its properties.
class BookRefiningPopup : public Popup {
public:
    // `refiningState` is the server's reply with the number of refinements and the costs of the next one.
    BookRefiningPopup(OwnedItem book, Json refiningState);

private:
    void refineOnce();
    // This is called after a lost reply.
    void refetchState();
    void refresh();
    void showProperty(int lineNumber, const RefinedProperty* property);
    void showGainToast(int totalRefineCount);

    OwnedItem book_;
    Json refiningState_;
    Scope highlightAnimation_{this};
};

#pragma once
#include "data/OwnedItem.h"
#include "ui/Popup.h"

// Shows a book with its properties, refinements and the heroes who have a fate with it. The player's own books can be
// improved, replaced and taken off here.
class BookInfoPopup : public Popup {
public:
    struct Options {
        OwnedItem book;
        bool isForeign = false;
        // Without this function, the book can neither be replaced nor taken off.
        std::function<void()> onReplace = {};
        // This is called after the book was improved or taken off.
        std::function<void()> onChanged = {};
    };
    explicit BookInfoPopup(Options options);

private:
    void showBook();
    void takeOffAndClose();
    template <class F>
    void switchToImprovement(const F& openImprovementPopup);

    const Options options_;
};

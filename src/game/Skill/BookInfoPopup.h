#pragma once
#include "data/OwnedItem.h"
#include "ui/Popup.h"

// All about a book of martial arts: what it gives, what refining has added, what comes with its levels, and the heroes
// who have a fate with it. From here the player's own gets better, or leaves its place.
class BookInfoPopup : public Popup {
public:
    struct Options {
        OwnedItem book;
        bool isForeign = false;                // another player's: to be looked at
        std::function<void()> onReplace = {};  // to another one for its place; then it can also be taken off
        std::function<void()> onChanged = {};  // it is better now, or no longer worn
    };
    explicit BookInfoPopup(Options options);

private:
    void showBook();
    void takeOff();
    template <class F>
    void openImprovement(const F& how);

    const Options options_;
};

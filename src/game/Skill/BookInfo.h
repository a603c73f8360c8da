#pragma once
#include "data/Owned.h"
#include "ui/Popup.h"

// All about a book of martial arts: what it gives, what refining has added, what comes with its levels, and the heroes
// who have a fate with it. From here the player's own gets better, or leaves its place.
class BookInfo : public Popup {
public:
    struct Options {
        Owned book;
        bool foreign = false;                // another player's: to be looked at
        std::function<void()> change = {};   // to another one for its place; then it can also be taken off
        std::function<void()> changed = {};  // it is better now, or no longer worn
    };
    explicit BookInfo(Options options);

private:
    void fill();
    void takeOff();
    template <class F>
    void improve(const F& how);

    const Options options_;
};

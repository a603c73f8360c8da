#pragma once
#include "ui/Screen.h"

// What testers may ask of a test server, in a menu that folds out at the edge of the home screen. `--cheat` brings it
// on desktops.
class CheatMenu : public Widget, public Screen {
public:
    static bool wanted();

    CheatMenu();

private:
    struct Wish;
    static const Wish wishes[];

    void ask(const Wish& wish);                              // for its value
    bool grant(const Wish& wish, const std::string& value);  // false: there is no such thing
};

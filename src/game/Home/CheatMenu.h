#pragma once
#include "ui/Screen.h"

// What testers may ask of a test server, in a menu that folds out at the edge of the home screen. `--cheat` brings it
// on desktops.
class CheatMenu : public Widget, public Screen {
public:
    static bool isEnabled();

    CheatMenu();

private:
    struct Cheat;
    static const Cheat cheats[];

    void askForValue(const Cheat& cheat);                          // for its value
    bool sendCheat(const Cheat& cheat, const std::string& value);  // false: there is no such thing
};

#pragma once
#include "ui/UiController.h"

// A menu on the home screen with which testers get items from a test server. It exists only on desktops, with the
// option `--cheat`.
class CheatMenu : public Widget, public UiController {
public:
    static bool isEnabled();

    CheatMenu();

private:
    struct Cheat;
    static const Cheat cheats[];

    void askForValue(const Cheat& cheat);
    // Returns false and sends nothing if the value is invalid.
    bool sendCheat(const Cheat& cheat, const std::string& value);
};

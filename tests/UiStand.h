#pragma once
#include "engine/Picture.h"
#include "tests/TestGame.h"
#include "ui/Screen.h"

// An empty screen on which tests place widgets and open popups.
struct Stand : Scene, Screen {
    Stand() : Screen(static_cast<Widget&>(*this)) {}
    using Screen::findOrOpen;
    using Screen::onTap;
    using Screen::open;
    using Screen::tabs;

    Text& label(const std::string& name, Point at = {320, 480}) {
        Text& text = makeChild<Text>(name);
        text.setName(name);
        text.setPosition(at);
        ui.add(name, text);
        return text;
    }
};

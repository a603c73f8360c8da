#pragma once
#include "engine/Picture.h"
#include "tests/TestGame.h"
#include "ui/Screen.h"

// A screen for what is tried out on it.
struct Stand : Scene, Screen {
    Stand() : Screen(static_cast<Widget&>(*this)) {}
    using Screen::onTap;
    using Screen::open;
    using Screen::openOnce;
    using Screen::tabs;

    Text& label(const std::string& name, Point at = {320, 480}) {
        Text& text = make<Text>(name);
        text.setName(name);
        text.setPosition(at);
        ui.add(name, text);
        return text;
    }
};

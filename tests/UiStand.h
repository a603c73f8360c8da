#pragma once
#include "engine/Picture.h"
#include "tests/TestGame.h"
#include "ui/UiController.h"

// An empty screen on which tests place widgets and open popups.
struct Stand : Scene, UiController {
    Stand() : UiController(static_cast<Widget&>(*this)) {}
    using UiController::findOrOpen;
    using UiController::onTap;
    using UiController::open;
    using UiController::tabs;

    Text& label(const std::string& name, Point at = {320, 480}) {
        Text& text = makeChild<Text>(name);
        text.setName(name);
        text.setPosition(at);
        ui.add(name, text);
        return text;
    }
};

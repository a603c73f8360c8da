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

// Returns whether the first node of this name is drawn in grey, as if it could not be used.
inline bool isGrey(std::string_view name) {
    const std::function<const Node*(const Node&)> find = [&](const Node& within) -> const Node* {
        if (within.name() == name) return &within;
        for (const auto& child : within.children())
            if (const Node* found = find(*child)) return found;
        return nullptr;
    };
    const Node* found = find(*scenes().topScene());
    EXPECT_TRUE(found) << name;
    return found && found->isGreyscale();
}

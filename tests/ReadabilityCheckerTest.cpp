#include "engine/ReadabilityChecker.h"
#include "tests/UiStand.h"

TEST(ReadabilityChecker, TellsWhatCannotBeReadAndNothingElse) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    const Color paper = rgb(0xf3e6c8), ink = rgb(0x3b2a1a);
    screen.makeChild<ColorLayer>(screen.size(), paper);
    const auto write = [&](const char* text, Color color, float y) {
        screen.makeChild<Text>(text, TextStyle{.fontSize = 22, .color = color}).setPosition({300, y});
    };
    write("legible", ink, 600);
    write("pale", rgb(0xd8c8a0), 500);
    write("hidden", ink, 400);
    screen.makeChild<ColorLayer>(Size{200, 60}, paper).setPosition({280, 380});
    game.seconds(0.5);

    ReadabilityChecker eye(app().painter());
    app().drawFrame();
    std::string told;
    for (const std::string& flaw : eye.problems()) told += flaw + "\n";
    EXPECT_EQ(std::ranges::count(told, '\n'), 2) << told;
    EXPECT_NE(told.find("\tpale\t"), told.npos) << told;
    EXPECT_NE(told.find("\thidden\t"), told.npos) << told;
}

/*
 * Draws one legible, one pale and one covered word and checks that the eye reports just the last
 * two.
 */
#include "engine/Eye.h"
#include "tests/UiStand.h"

TEST(Eye, TellsWhatCannotBeReadAndNothingElse) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    const Color paper = rgb(0xf3e6c8), ink = rgb(0x3b2a1a);
    screen.make<ColorLayer>(screen.size(), paper);
    const auto write = [&](const char* text, Color color, float y) {
        screen.make<Text>(text, TextStyle{.size = 22, .color = color}).setPosition({300, y});
    };
    write("legible", ink, 600);
    write("pale", rgb(0xd8c8a0), 500);
    write("hidden", ink, 400);
    // Made after the word, this patch in the colour of the paper lies over it, so the ink is
    // hidden despite its good contrast.
    screen.make<ColorLayer>(Size{200, 60}, paper).setPosition({280, 380});
    game.seconds(0.5);

    Eye eye(app().painter());
    app().draw();
    std::string told;
    for (const std::string& flaw : eye.flaws()) told += flaw + "\n";
    EXPECT_EQ(std::ranges::count(told, '\n'), 2) << told;
    EXPECT_NE(told.find("\tpale\t"), told.npos) << told;
    EXPECT_NE(told.find("\thidden\t"), told.npos) << told;
}

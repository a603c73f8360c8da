/*
 * Draws a clear text, one too pale for its background and one hidden under a layer, and expects
 * the checker to name just the last two.
 */
#include "engine/ReadabilityChecker.h"
#include "tests/UiStand.h"

TEST(ReadabilityChecker, TheReadabilityCheckerReportsOnlyUnreadableTexts) {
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
    // Added after the texts, so it lies above the one at height 400.
    screen.makeChild<ColorLayer>(Size{200, 60}, paper).setPosition({280, 380});
    game.seconds(0.5);

    ReadabilityChecker checker(app().painter());
    app().drawFrame();
    std::string report;
    for (const std::string& problem : checker.tabSeparatedProblems()) report += problem + "\n";
    // Each problem is one line, so the count also proves that the clear text is not reported.
    EXPECT_EQ(std::ranges::count(report, '\n'), 2) << report;
    EXPECT_NE(report.find("\tpale\t"), report.npos) << report;
    EXPECT_NE(report.find("\thidden\t"), report.npos) << report;
}

/*
 * Drives a Pilot, which runs text commands such as "tap", "see" and "until" against a scene inside
 * a TestGame. The fixture builds buttons that append their names to one string, so the tests can
 * tell what was tapped and in which order. Single commands go through failure(), which turns the
 * pilot's exception into text, while whole scripts go through runScript(), which returns a bool
 * and reports on stderr. The last test needs no fixture, because it creates a fresh game for each
 * random seed.
 */
#include <filesystem>

#include "engine/Log.h"
#include "engine/Picture.h"
#include "engine/Pilot.h"
#include "engine/Text.h"
#include "tests/TestGame.h"

namespace {

struct PilotTest : testing::Test {
    // Every tap on a button from button() adds its name and a space, so "go go " means two taps.
    std::string pressed;
    TestGame game;
    // Initialised from game, so it must be declared after it.
    Scene& scene = game.show<Scene>();

    // The handler keeps the pointer to the name, not a copy of the text, so the name must outlive
    // the button; the tests pass literals. The node owns the button, and the returned reference is
    // valid only as long as the button exists.
    Button& button(Node& on, const char* name, const char* title, Point at) {
        auto& made = on.addChild(std::make_unique<Button>("", title, Size{120, 50}), {.offset = at});
        made.setName(name);
        made.setTapHandler([this, name] { pressed += name + std::string(" "); });
        return made;
    }

    // Returns the pilot's message if the command fails, otherwise nothing.
    std::string failure(const char* line) {
        try {
            game.pilot.runCommand(line);
        } catch (const Pilot::Failure& failed) {
            return failed.what();
        }
        return {};
    }
};

TEST_F(PilotTest, ThePilotFindsNodesByNameThenByWholeTextThenByPart) {
    button(scene, "part", "背包已满", {100, 900});
    button(scene, "whole", "背包", {100, 800});
    // Both titles contain the first text, but only the second button has it as its whole title, so
    // that one is tapped although it was added later.
    game.tap("背包").tap("已满");
    // A node with this name now takes precedence over both titles.
    button(scene, "背包", "", {100, 700});
    game.tap("背包");
    EXPECT_EQ(pressed, "whole part 背包 ");
    button(scene, "row", "", {300, 100});
    // Replaces the handler set by button(), so that the two rows can be told apart.
    button(scene, "row", "", {300, 200}).setTapHandler([this] { pressed += "first"; });
    game.tap("row");
    EXPECT_TRUE(pressed.ends_with("first")) << "of several nodes with one name, the topmost is tapped";
}

TEST_F(PilotTest, ThePilotSeesOnlyWhatAPersonCouldSee) {
    auto& window = scene.addChild(std::make_unique<Node>(Size{200, 200}), {.offset = Point{100, 100}});
    auto& text = window.makeChild<Text>("元宝");
    struct Case {
        const char* what;
        std::function<void()> change;
        bool seen;
    };
    // The cases share one window and one text, and each change builds on those before it, so their
    // order matters. The clipping case, for example, keeps the position 300 from the case before,
    // which lies outside the window's width of 200.
    const Case cases[] = {
        {"visible", [] {}, true},
        {"hidden with its parent", [&] { window.setVisible(false); }, false},
        {"faded out", [&] { window.setVisible(true), text.setOpacity(0); }, false},
        {"outside the screen",
         [&] {
             text.setOpacity(255), text.setPosition({-500, 0});
         },
         false},
        {"outside its parent, which does not clip",
         [&] {
             text.setPosition({300, 0});
         },
         true},
        {"outside its parent, which clips", [&] { window.setClipsChildren(true); }, false},
        {"partly clipped",
         [&] {
             text.setPosition({200, 0});
         },
         true},
        {"with another text", [&] { text.setText("银两"); }, false},
    };
    for (const Case& one : cases) {
        one.change();
        EXPECT_EQ(game.sees("元宝"), one.seen) << one.what;
    }
}

TEST_F(PilotTest, PilotTapsThatCannotReachTheirTargetSayWhy) {
    auto& buy = button(scene, "buyBtn", "购买", {300, 300});
    // Added after the button and as large as the scene, so it lies over the button and takes its
    // touches.
    auto& shade = scene.makeChild<ColorLayer>(scene.size(), Color{0, 0, 0, 100});
    shade.setName("shade");
    shade.setTouchable(true);
    EXPECT_NE(failure("tap 购买").find("it is covered by shade"), std::string::npos);
    // Being covered prevents a tap but not seeing: the layer is translucent.
    EXPECT_EQ(failure("see 购买"), "");

    scene.runAction(shade, sequence(wait(1), destroySelf()));
    game.tap("购买");  // The tap waits until the shade is gone.
    EXPECT_EQ(pressed, "buyBtn ");

    scene.makeChild<Text>("说明").setPosition({300, 600});
    EXPECT_NE(failure("tap 说明").find("nothing there accepts touches"), std::string::npos);
    buy.setEnabled(false);
    EXPECT_NE(failure("tap buyBtn").find("is disabled"), std::string::npos);
    buy.setEnabled(true);
    {
        // Input stays blocked only while this object lives, which is why it has a scope of its
        // own.
        const InputBlock hold = buy.blockInput();
        EXPECT_NE(failure("tap buyBtn").find("is blocked"), std::string::npos);
    }
    // The message lists what could have been meant: nodes by their names, and texts in quotes.
    const std::string missing = failure("tap 出售");
    EXPECT_NE(missing.find("not on the screen"), std::string::npos);
    EXPECT_NE(missing.find("buyBtn, “购买”, “说明”"), std::string::npos) << missing;
}

TEST_F(PilotTest, TappingATextPressesTheTransparentButtonOverIt) {
    auto& panel = scene.addChild(std::make_unique<Node>(Size{300, 300}), {.offset = Point{100, 100}});
    panel.makeChild<Text>("英雄").setPosition({100, 100});
    // The button has no title, so only the text can be found, but the touch lands on the button at
    // the same place. That counts as success, unlike the covering layer in the test before.
    button(panel, "hero", "", {100, 100});
    game.tap("英雄");
    EXPECT_EQ(pressed, "hero ");
}

TEST_F(PilotTest, PilotCommandsSucceedOrExplainTheirFailure) {
    button(scene, "go", "前进", {100, 100});
    logInfo("a line of the log");
    // Appears after 1.5 seconds, within the 3 seconds that the command "until later 3" allows.
    scene.runAfter(1.5, [this] { scene.makeChild<Text>("later").setPosition({300, 300}); });
    // The commands run one after another in the same game, so the later ones see the effects of
    // the earlier ones.
    for (const char* line : {"", "  # nothing but a comment", "tap go  # and a comment", "see 前进", "gone 后退",
                             "until later 3", "drag 10 10 300 300.5", "wheel -3", "back", "wait 0.5", "size 480x800",
                             "log line of", "monkey 20", "shot there"})
        EXPECT_EQ(failure(line), "") << line;
    // Only the beginning is compared, because the random touches of "monkey 20" may press the
    // button again.
    EXPECT_EQ(pressed.substr(0, 3), "go ");
    EXPECT_TRUE(std::filesystem::exists(game.shots("there")));

    // These commands are well formed but cannot be fulfilled, so each message must describe the
    // screen.
    for (const char* line : {"see 后退", "gone 前进", "until never 0.5", "log another line", "type into nothing"})
        EXPECT_NE(failure(line).find("on the screen"), std::string::npos) << line;
    // These are mistakes in the command itself, such as a missing argument, a word in place of a
    // number or an unknown command. They are answered with the usage instead.
    for (const char* line :
         {"tap", "until go", "until 3", "drag 1 2 3", "drag 1 2 3 x", "wait long", "size 480", "back home", "jump"})
        EXPECT_TRUE(failure(line).starts_with("usage: ") || failure(line).starts_with("there is no command")) << line;
}

TEST_F(PilotTest, PilotScriptsCanRepeatNestAndSkipMissingNodes) {
    button(scene, "go", "前进", {100, 100});
    const TemporaryFolder folder;
    const std::string part = folder.put("part.txt", "tap go\ntap home\ntap go");
    // "try" swallows the failure in each of the three rounds, so the repetition goes on and go is
    // pressed three times.
    EXPECT_EQ(failure(("repeat 3 try play " + part).c_str()), "");
    EXPECT_EQ(pressed, "go go go ");
    // Without "try" the failure ends the repetition in its first round. That round has pressed go
    // already, hence the clear() that follows.
    EXPECT_NE(failure(("repeat 2 play " + part).c_str()).find("part.txt:2: tap home"), std::string::npos);
    pressed.clear();
    // A condition that does not hold skips its command without a failure.
    EXPECT_EQ(failure("repeat 2 if 前进 then tap go") + failure("if home then tap home"), "");
    EXPECT_EQ(pressed, "go go ");
    // Here the condition holds, so the failure of the inner command is reported.
    EXPECT_NE(failure("if go then tap home"), "");
    for (const char* line : {"try jump", "try play none.txt", "try repeat tap go", "repeat 2 try tap",
                             "try if go tap go", "if go then jump"})
        EXPECT_NE(failure(line), "") << line << " is a mistake in the script, which try and if must not hide";
}

TEST_F(PilotTest, PilotScriptsStopAtTheirFirstFailureAndNameTheLine) {
    button(scene, "go", "前进", {100, 100});
    const TemporaryFolder folder;
    const std::string good = folder.put("good.txt", "tap go\r\n\n# twice\ntap go"),
                      bad = folder.put("bad.txt", "tap go\n\ntap home\ntap go\n");
    testing::internal::CaptureStderr();
    EXPECT_TRUE(game.pilot.runScript(good));
    EXPECT_FALSE(game.pilot.runScript(bad));
    EXPECT_FALSE(game.pilot.runScript(folder / "none.txt"));
    const std::string said = testing::internal::GetCapturedStderr();
    // Two taps come from the good script and one from the bad script, whose last line is not
    // reached.
    EXPECT_EQ(pressed, "go go go ");
    EXPECT_NE(said.find("bad.txt:3: tap home: it is not on the screen\non the screen: go, “前进”"), std::string::npos)
        << said;
    EXPECT_NE(said.find("none.txt: could not read the file"), std::string::npos) << said;
}

TEST(Pilot, TheSameSeedMakesTheSameRandomTouches) {
    const auto play = [](unsigned seed) {
        // Declared before the game, because the handlers in the game refer to it.
        std::string story;
        TestGame game({.randomSeed = seed});
        Scene& scene = game.show<Scene>();
        for (int i = 0; i < 10; ++i) {
            // The buttons are 60 wide and 60 apart, so they form a row without gaps, and each adds
            // its own digit to the story.
            auto& button = scene.addChild(std::make_unique<Button>("", "", Size{60, 60}),
                                          {.offset = Point{60.f * float(i) + 40, 300}});
            button.setTapHandler([&story, i] { story += char('0' + i); });
        }
        game.pilot.touchRandomly(100);
        return story;
    };
    const std::string first = play(5);
    // Enough of the 100 touches must hit a button, otherwise the comparisons below would say
    // little.
    EXPECT_GT(first.size(), 30u);
    EXPECT_EQ(play(5), first);
    EXPECT_NE(play(6), first);
}

}  // namespace

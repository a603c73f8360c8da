/*
 * Sends synthetic touches to controls and compares how often their handlers run with the expected
 * number. The fixture shows one button of 100 by 50 in a new scene, and `finger` sends a single
 * touch phase relative to the middle of that button. Between the phases a test blocks, disables,
 * covers or destroys the control, or lets game time pass. Tests that count taps install the shared
 * handler `counts` themselves, with a minimum interval of 0 where taps follow each other at once.
 */
#include "engine/Control.h"
#include "engine/Picture.h"
#include "engine/Text.h"
#include "tests/TestGame.h"

namespace {

struct ControlTest : testing::Test {
    int taps = 0;
    // The handler keeps a pointer to the fixture. `taps` and `counts` are declared before `game`,
    // so they are destroyed after it and the handler stays valid for as long as the game exists.
    Scope::Handler counts = [this] { ++taps; };
    TestGame game;
    Scene& scene = game.show<Scene>();
    Button& button = scene.addChild(std::make_unique<Button>("", "买", Size{100, 50}), {.offset = Point{320, 400}});

    // The offset counts from the middle of the button, so {40, 20} touches the scene at (360,
    // 420).
    void finger(Touch::Phase phase, Point from = {}) { scenes().dispatchTouch(phase, {320 + from.x, 400 + from.y}); }
    void tap() {
        finger(Touch::Phase::Began);
        finger(Touch::Phase::Ended);
    }
};

TEST_F(ControlTest, TheEndOfAnInputBlockDoesNotEnableADisabledControl) {
    button.setTapHandler(counts, {.minIntervalSeconds = 0});
    // `copy` shares the block of `request`, while `other` is a second block made from a list,
    // which may contain null. The button must stay blocked until the last of the three is gone.
    InputBlock request = button.blockInput(), copy = request, other = blockInput({&button, nullptr});
    tap();
    request = nullptr;
    other = nullptr;
    tap();
    EXPECT_EQ(taps, 0);
    copy = nullptr;
    tap();
    EXPECT_EQ(taps, 1);

    request = button.blockInput();
    // The button is disabled while it is blocked. Ending the block must leave it disabled, because
    // only `setEnabled` may undo that.
    button.setEnabled(false);
    request = nullptr;
    tap();
    EXPECT_EQ(taps, 1);
    button.setEnabled(true);
    tap();
    EXPECT_EQ(taps, 2);

    request = button.blockInput();
    button.destroy();
    game.frames(2);
    request = nullptr;  // The block can outlive its control.
}

TEST_F(ControlTest, ATapMustBeginAndEndOnTheButton) {
    struct Case {
        const char* what;
        std::function<void()> change;
        // The finger moves here after `change` has run and is lifted at the same point. The button
        // reaches 50 to each side, so {60, 0} is outside.
        Point to;
        int taps;
    };
    // The cases share one button and run in this order, so a later case first undoes what an
    // earlier one left, such as the disabled or the invisible state. At {49, 24} the finger is
    // inside the full size but outside the shrunken one, which must still count.
    const Case cases[] = {
        {"inside", [] {}, {40, 20}, 1},
        {"at the edge, although the button shrinks while it is pressed", [] {}, {49, 24}, 1},
        {"dragged out", [] {}, {60, 0}, 0},
        {"dragged out and back in",
         [this] {
             finger(Touch::Phase::Moved, {60, 0});
         },
         {},
         1},
        {"blocked meanwhile", [this] { scene.onNotice("end", [kept = button.blockInput()] {}); }, {}, 0},
        {"disabled meanwhile", [this] { scene.cancelAll(), button.setEnabled(false); }, {}, 0},
        {"made invisible meanwhile", [this] { button.setEnabled(true), button.setVisible(false); }, {}, 0},
        {"hidden by another scene",
         [this] {
             // The new scene stays on top of the button, so this case has to come last.
             button.setVisible(true), scenes().push(*scenes().topScene(), std::make_unique<Scene>()), game.frames(1);
         },
         {},
         0},
    };
    button.setTapHandler(counts, {.minIntervalSeconds = 0});
    for (const Case& one : cases) {
        SCOPED_TRACE(one.what);
        taps = 0;
        finger(Touch::Phase::Began);
        one.change();
        finger(Touch::Phase::Moved, one.to);
        finger(Touch::Phase::Ended, one.to);
        EXPECT_EQ(taps, one.taps);
        game.frames(1);
    }
}

// Touches are cancelled when a phone call comes in or a list begins to scroll.
TEST_F(ControlTest, ACancelledTouchResetsTheButton) {
    button.setTapHandler(counts, {.minIntervalSeconds = 0});
    finger(Touch::Phase::Began);
    finger(Touch::Phase::Cancelled);
    EXPECT_EQ(taps, 0);
    // The press must leave no trace: the scale is exactly 1 again, and the next tap counts as
    // usual.
    EXPECT_EQ(button.scaleX(), 1);
    tap();
    EXPECT_EQ(taps, 1);
}

TEST_F(ControlTest, ASecondTapWithinTheMinimumIntervalIsIgnored) {
    // Without options the default interval applies. The second tap comes at once and is dropped,
    // but one 0.45 seconds later is accepted.
    button.setTapHandler(counts);
    tap();
    tap();
    EXPECT_EQ(taps, 1);
    game.seconds(0.45);
    tap();
    EXPECT_EQ(taps, 2);
}

TEST_F(ControlTest, HoldingAButtonRepeatsTheTap) {
    std::vector<int> released;
    button.setTapHandler(counts,
                         {.holdRepeatIntervalSeconds = 0.1, .onReleaseAfterAction = [&] { released.push_back(taps); }});
    finger(Touch::Phase::Began);
    // Repeating every 0.1 seconds from the start would give about 15 taps in 1.5 seconds. The
    // expected 10 leave about half a second before the repetition begins.
    game.seconds(1.5);
    finger(Touch::Phase::Ended);
    EXPECT_NEAR(taps, 10, 1);
    // Each release records the number of taps so far, so one entry equal to the final number
    // proves both the single call and its order.
    EXPECT_EQ(released, std::vector{taps}) << "`onReleaseAfterAction` must be called once, after the last tap";
}

TEST_F(ControlTest, ATapHandlerCanReplaceItselfAndDestroyItsButton) {
    std::string mine = "what a handler holds lives until it returns";
    // The handler runs once at the end of a tap and once at the press, where the touch is still
    // going on when the button is destroyed.
    for (const bool onPress : {false, true}) {
        auto& other = scene.addChild(std::make_unique<Button>("", "", Size{100, 50}), {.offset = Point{320, 400}});
        other.setTapHandler(
            [&, mine] {
                EXPECT_EQ(Control::ofRunningHandler().get(), &other);
                other.setTapHandler(counts);
                other.destroy();
                // `mine` is a copy inside the handler. Reading it after the handler was replaced
                // and its button destroyed shows that the running handler is kept alive.
                EXPECT_EQ(mine.back(), 's');
            },
            {.firesOnPress = onPress, .holdRepeatIntervalSeconds = 0.1});
        tap();
        // A second is long enough for several repeats, none of which may reach the replacement
        // handler `counts`.
        game.seconds(1);
        EXPECT_FALSE(Control::ofRunningHandler());
    }
    EXPECT_EQ(taps, 0);
}

TEST_F(ControlTest, AStateLooksNormalWhereItHasNoAppearanceOfItsOwn) {
    button.setPicture("button/jade");
    button.overrideAppearance(Button::Disabled, {.title = "售罄"});
    button.overrideAppearance(Button::Selected, {.pictureName = "button/chosen"});
    const auto& picture = dynamic_cast<const Picture&>(*button.children().front());
    button.setSelected(true);
    EXPECT_EQ(picture.pictureName(), "button/chosen");
    EXPECT_EQ(button.title().text(), "买");
    // The button is still selected, but the disabled state wins. It has only a title of its own,
    // so the picture comes from the normal look and not from the selected one.
    button.setEnabled(false);
    EXPECT_EQ(picture.pictureName(), "button/jade");
    EXPECT_EQ(button.title().text(), "售罄");
}

TEST_F(ControlTest, MakeTappableAddsOneButtonThatFollowsTheSizeOfTheNode) {
    auto& picture = scene.addChild(std::make_unique<Picture>("panel/inner", Size{80, 80}), {.offset = Point{100, 100}});
    makeTappable(picture, [] { FAIL() << "the earlier handler was not replaced"; });
    makeTappable(picture, counts);
    EXPECT_EQ(picture.children().size(), 1u);
    scenes().dispatchTouch(Touch::Phase::Began, {100, 100});
    // The node itself shrinks under the finger, not just the button added to it.
    EXPECT_LT(picture.scaleX(), 1);
    scenes().dispatchTouch(Touch::Phase::Ended, {100, 100});
    EXPECT_EQ(picture.scaleX(), 1);
    EXPECT_EQ(taps, 1);

    picture.setSize({200, 200});
    // `makeTappable` was given no interval here, so the default one must pass before the next tap
    // can count.
    game.seconds(0.5);
    // With a size of 80 the node ended 40 from its middle at (100, 100). This point is 90 away on
    // both axes, so only a button that has grown can take it.
    scenes().dispatchTouch(Touch::Phase::Began, {190, 10});
    scenes().dispatchTouch(Touch::Phase::Ended, {190, 10});
    EXPECT_EQ(taps, 2) << "the button has not grown with the node";
}

TEST_F(ControlTest, SmallButtonsTakeTouchesBesideThemUnlessAnotherControlIsCloser) {
    // `button` is 100 by 50, from y = 375 to 425: a fingertip of 72 reaches 11 points above and below it.
    int neighbourTaps = 0;
    auto& neighbour = scene.addChild(std::make_unique<Button>("", "卖", Size{100, 50}), {.offset = Point{320, 462}});
    neighbour.setTapHandler([&] { ++neighbourTaps; }, {.minIntervalSeconds = 0});
    button.setTapHandler(counts, {.minIntervalSeconds = 0});
    struct Case {
        const char* where;
        Point from;
        int taps, neighbourTaps;
    };
    // The neighbour covers y = 437 to 487. An offset of 30 means y = 430, which is 5 from the
    // button and 7 from the neighbour; 33 means y = 433, with distances of 8 and 4. Sideways
    // nothing is added, because 100 is already wider than the fingertip.
    const Case cases[] = {
        {"just below the button", {0, -34}, 1, 0},
        {"too far below the button", {0, -38}, 0, 0},
        {"beside its wide side", {52, 0}, 0, 0},
        {"between both, closer to the button", {0, 30}, 1, 0},
        {"between both, closer to the neighbour", {0, 33}, 0, 1},
        {"on the neighbour", {0, 38}, 0, 1},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(one.where);
        taps = neighbourTaps = 0;
        finger(Touch::Phase::Began, one.from);
        finger(Touch::Phase::Ended, one.from);
        EXPECT_EQ(taps, one.taps);
        EXPECT_EQ(neighbourTaps, one.neighbourTaps);
    }

    // A popup in front of the button keeps the touches to itself.
    auto& popup = scene.makeChild<Node>(scene.size());
    // The popup has no tap handler, yet it must take the touch that gave `button` a tap in the
    // first case.
    popup.setTouchable(true);
    taps = 0;
    finger(Touch::Phase::Began, {0, -34});
    finger(Touch::Phase::Ended, {0, -34});
    EXPECT_EQ(taps, 0);
}

TEST_F(ControlTest, APressShrinksTheButtonAndNotItsParent) {
    auto& panel = scene.addChild(std::make_unique<Node>(Size{600, 600}),
                                 {.offset = Point{320, 400}, .anchor = Point{0.5f, 0.5f}});
    // A button with a title and one without are both tried. The link lies in the middle of the
    // panel, which is again (320, 400), so `finger` hits it.
    for (const char* title : {"链接", ""}) {
        auto& link = panel.addChild(std::make_unique<Button>("", title, Size{100, 50}), {.offset = Point{300, 300}});
        finger(Touch::Phase::Began);
        EXPECT_EQ(panel.scaleX(), 1);
        EXPECT_LT(link.scaleX(), 1);
        finger(Touch::Phase::Ended);
        EXPECT_EQ(link.scaleX(), 1);
        link.destroy();
    }
}

}  // namespace

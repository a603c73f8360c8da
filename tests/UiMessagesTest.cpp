/*
 * Tests what lies over a screen: short messages, the sign that the game is waiting, the notice
 * that a session has ended, and covers that keep touches away. These things live apart from the
 * screen that caused them, so many tests replace, push or resize screens while one is shown and
 * then look again. Places are compared as rectangles on the stage, with heights growing upwards.
 * Several checks lie just before and just after a time limit, so the seconds add up from one step
 * to the next.
 */
#include "engine/Effect.h"
#include "tests/UiStand.h"
#include "ui/Ask.h"
#include "ui/Cover.h"
#include "ui/Overlay.h"
#include "ui/Toast.h"
#include "ui/WaitFace.h"

namespace {

// Searches the whole scene for a node with exactly these words and returns the area of its parent,
// which is the frame around the text. If several match, the last one counts. If none does, the
// Rect stays as it was constructed, so callers check the height first.
Rect areaOf(const std::string& text) {
    Rect area;
    // A std::function, because the lambda calls itself for the children.
    const std::function<void(Node&)> look = [&](Node& node) {
        if (node.words() == text) {
            const ScreenPoint low = node.parent()->onScreen({});
            area = {low.x, low.y, node.parent()->size().width, node.parent()->size().height};
        }
        for (const auto& child : node.children()) look(*child);
    };
    look(*stage().scene());
    return area;
}

}  // namespace

TEST(UiMessages, DoNotHideEachOther) {
    TestGame game;
    game.show<Stand>();
    // The middle text has to be broken into lines, so the messages differ in height and cannot
    // simply be set at equal distances.
    const std::string texts[] = {"one", std::string(120, 'o') + " is too long for a line", "two"};
    for (const std::string& text : texts) toast(text);
    game.seconds(1);
    for (const std::string& a : texts) {
        EXPECT_GT(areaOf(a).height, 0) << a;
        EXPECT_GE(areaOf(a).x, 0) << a;
        for (const std::string& b : texts) {
            const Rect upper = areaOf(a), lower = areaOf(b);
            // Two messages are apart if one begins at or above the top of the other. A text is not
            // compared with itself.
            EXPECT_TRUE(&a == &b || upper.y >= lower.y + lower.height || lower.y >= upper.y + upper.height) << a << b;
        }
    }
    game.seconds(4);
    for (const std::string& text : texts) EXPECT_FALSE(game.sees(text));
}

TEST(UiMessages, HideNothingThatIsToBeRead) {
    constexpr float below = 180, above = 340;  // the lines around the only gap
    TestGame game;
    Stand& screen = game.show<Stand>();
    // Lines stand at 20, 60 and so on up to 180, and again from 340. Those at 220, 260 and 300 are
    // left out, which makes the gap.
    for (float y = 20; y < screen.size().height; y += 40)
        if (y <= below || y >= above) screen.label(fmt::format("line {}", y), {320, y});
    toast("saved");
    game.seconds(1);
    const Rect area = areaOf("saved");
    EXPECT_GT(area.y, below + 10);
    EXPECT_LT(area.y + area.height, above - 10);

    // Put right into the middle of the message, so that it can no longer stay where it is.
    screen.label("comes later", {320, area.y + area.height / 2});
    game.seconds(1);
    const Rect now = areaOf("saved");
    // It may move up, down or to either side, as long as the middle of the new label is free.
    EXPECT_TRUE(now.y > area.y + area.height / 2 || now.y + now.height < area.y + area.height / 2 || now.x > 320 ||
                now.x + now.width < 320)
        << "it makes way";

    // One word of 4000 letters has no space to break at, and still has to stay between the lower
    // and upper edge of the screen.
    const std::string endless(4000, 'o');
    toast(endless);
    game.seconds(1);
    const Rect all = areaOf(endless);
    EXPECT_GE(all.y, 0);
    EXPECT_LE(all.y + all.height, screen.size().height);
}

TEST(UiMessages, OfWhatHasNoWordsSayNothing) {
    TestGame game;
    game.show<Stand>();
    const std::size_t before = overlay().children().size();
    // A refusal with a code but no text to show must add nothing to the overlay, not even an empty
    // frame.
    insist({.why = Refusal::Refused, .code = 10000});
    EXPECT_EQ(overlay().children().size(), before);
    insist({.why = Refusal::Refused, .text = "没有这样的东西"});
    EXPECT_EQ(overlay().children().size(), before + 1);
}

TEST(UiMessages, OutliveTheirScreen) {
    const struct {
        const char* how;
        void (*change)();
    } changes[] = {{"replaced", [] { stage().replace(std::make_unique<Stand>()); }},
                   {"covered", [] { stage().push(*stage().scene(), std::make_unique<Stand>()); }},
                   {"left", [] { stage().pop(stage().scene()); }}};
    for (const auto& [how, change] : changes) {
        TestGame game;
        game.show<Stand>();
        // A second screen is pushed so that "left" has one to go back to.
        stage().push(*stage().scene(), std::make_unique<Stand>());
        game.frames(1);
        toast("saved");
        alert("read this");
        change();
        game.seconds(0.5);
        EXPECT_TRUE(game.sees("saved")) << how;
        game.tap("确定").gone("read this");
        // Outliving the screen must not mean staying for good: the message still goes when its
        // time is over.
        game.seconds(4);
        EXPECT_FALSE(game.sees("saved")) << how;
    }
}

TEST(UiWaiting, ShowsOnlyWhenItTakesLongAndNeverStays) {
    TestGame game;
    game.show<Stand>();
    WaitFace face([] {});
    const auto spins = [&] { return game.sees("spinner"); };

    // Touches are kept off from the start, but the spinner comes only after about 1.5 seconds: not
    // yet at 1.4, but at 1.6.
    auto one = face.wait();
    EXPECT_TRUE(stage().covered());
    game.seconds(1.4);
    EXPECT_FALSE(spins());
    one.reset();
    game.seconds(1);
    EXPECT_FALSE(spins() || stage().covered());

    one = face.wait();
    game.seconds(1.6);
    EXPECT_TRUE(spins());
    game.show<Stand>();  // the answer may come on another screen
    EXPECT_TRUE(spins() && stage().covered());
    one.reset();
    game.frames(1);
    EXPECT_FALSE(spins() || stage().covered());

    one = face.wait();
    // After these steps the first wait has lasted 21 seconds and the second 6. Ending the second
    // frees the stage although the first is still open, so a wait that old no longer covers
    // anything.
    game.seconds(15);
    auto other = face.wait();
    game.seconds(6);
    EXPECT_TRUE(game.sees("仍在等待"));
    EXPECT_TRUE(spins() && stage().covered());
    other.reset();
    game.frames(1);
    EXPECT_FALSE(spins() || stage().covered()) << "one that gets no answer holds up no other";

    auto& button = game.show<Stand>().make<Button>("", "进入江湖", Size{200, 60});
    button.setPosition({300, 300});
    const Hold asked = button.hold();
    const auto saysSo = [&] {
        // Long enough for an earlier message to fade, so that what is seen afterwards was caused
        // by the touch.
        game.seconds(6);
        EXPECT_FALSE(game.sees("仍在等待"));
        for (const auto phase : {Touch::Phase::Began, Touch::Phase::Ended}) stage().touch(phase, button.middle());
        game.seconds(1);
        return game.sees("仍在等待");
    };
    EXPECT_TRUE(saysSo()) << "a button that waits is not dead";
    // The button itself is still held here. Only the wait behind it has ended, and without one a
    // touch has nothing to report.
    one.reset();
    EXPECT_FALSE(saysSo());
}

TEST(UiWaiting, TheEndOfASessionIsSaidOnce) {
    TestGame game;
    game.show<Stand>();
    int starts = 0;
    WaitFace face([&] { ++starts; });
    face.sessionOver("log in again");
    // The same news twice makes one box, so a single tap closes it and starts is 1 instead of 2.
    face.sessionOver("log in again");
    game.tap("确定").gone("log in again");
    EXPECT_EQ(starts, 1);
    face.sessionOver("and again");
    game.tap("确定");
    EXPECT_EQ(starts, 2);
    // This box is lost with its screen before anybody confirms it. The next call must show a new
    // one, and only that one is counted, which makes 3.
    face.sessionOver("once more");
    game.show<Stand>();  // another screen came over it, unread
    face.sessionOver("and at last");
    game.tap("确定");
    EXPECT_EQ(starts, 3);
}

TEST(UiCover, EndsWithWhateverComesFirst) {
    TestGame game;
    game.show<Stand>();
    Hold held = cover(5);
    EXPECT_TRUE(stage().covered());
    held.reset();
    EXPECT_FALSE(stage().covered());

    held = cover(5);
    // 4.9 seconds are still within the 5, and 0.2 more are past them.
    game.seconds(4.9);
    EXPECT_TRUE(stage().covered());
    game.seconds(0.2);
    EXPECT_FALSE(stage().covered());

    held = cover(5, "landed");
    // The event ends the cover at once, without waiting for a frame.
    post("landed");
    EXPECT_FALSE(stage().covered());
}

TEST(UiCover, ASpotlightLeavesOnlyItsHolesFree) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    int free = 0, masked = 0;
    screen.onTap(screen.label("free", {100, 300}), [&] { ++free; });
    screen.onTap(screen.label("masked", {100, 400}), [&] { ++masked; });
    Spotlight& mask = screen.make<Spotlight>(std::vector<Ref<Node>>{screen.ui["free"]});
    game.tap("free");
    // The tap fails because the mask takes the touch, so masked is not counted until the mask is
    // removed.
    EXPECT_THROW(game.tap("masked"), Pilot::Failure);
    EXPECT_TRUE(stage().key(Key::Back)) << "keys are kept from the screen, too";

    // The hole follows its node instead of staying where the node was when the mask was made.
    screen.ui["free"].setPosition({500, 700});  // the hole goes with it
    game.seconds(0.2).tap("free");
    mask.remove();
    game.tap("masked");
    EXPECT_EQ(free, 2);
    EXPECT_EQ(masked, 1);
}

// A resized window scales the screen that is open; only the next one has another shape.
TEST(UiCover, FillsTheOpenScreenAfterAResize) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    // Resized after the screen was opened, so whatever is made next has to take its size from the
    // screen and not from the window.
    app().resize(640, 1386);
    const Spotlight& mask = screen.make<Spotlight>(std::vector<Ref<Node>>{});
    const Effect& effect = screen.make<Effect>("rain");
    EXPECT_EQ(mask.size(), screen.size());
    EXPECT_EQ(effect.size(), screen.size());
}

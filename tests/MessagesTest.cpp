/*
 * Checks what the player is told outside the normal flow of a screen: toasts, alerts, the waiting
 * sign and the end of a session, and also what blocks or masks the input. Most tests show a bare
 * stand, cause a message and then move the time on to see when it comes and goes. The tests on
 * placing toasts compare rectangles from areaOf(). Where messages are counted, the count is taken
 * from the overlay before and after.
 */
#include "engine/Effect.h"
#include "tests/UiStand.h"
#include "ui/InputBlocking.h"
#include "ui/NetworkFeedback.h"
#include "ui/Overlay.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

// Finds a text below the top scene and returns the area of the box around it, that is, of its
// parent. The text must match as a whole. If it occurs more than once, the last one found wins; if
// it is missing, the area stays as it was created, and so the callers check the height first. The
// size is not scaled, only the corner is converted to the scene.
Rect areaOf(const std::string& text) {
    Rect area;
    const std::function<void(Node&)> look = [&](Node& node) {
        if (node.displayedText() == text) {
            const ScenePoint low = node.parent()->toScene({});
            area = {low.x, low.y, node.parent()->size().width, node.parent()->size().height};
        }
        // The search goes on after a match, so a later match replaces an earlier one.
        for (const auto& child : node.children()) look(*child);
    };
    look(*scenes().topScene());
    return area;
}

}  // namespace

TEST(Messages, ToastsDoNotHideEachOther) {
    TestGame game;
    game.show<Stand>();
    // The long text has to wrap, so the toasts differ in height and cannot simply be stacked at
    // equal distances.
    const std::string texts[] = {"one", std::string(120, 'o') + " is too long for a line", "two"};
    for (const std::string& text : texts) showToast(text);
    game.seconds(1);
    for (const std::string& a : texts) {
        EXPECT_GT(areaOf(a).height, 0) << a;
        // A toast that did not wrap would stick out on the left.
        EXPECT_GE(areaOf(a).x, 0) << a;
        for (const std::string& b : texts) {
            const Rect upper = areaOf(a), lower = areaOf(b);
            // Two boxes are apart if one begins at or above the upper edge of the other. Comparing
            // addresses leaves out the comparison of a toast with itself.
            EXPECT_TRUE(&a == &b || upper.y >= lower.y + lower.height || lower.y >= upper.y + upper.height) << a << b;
        }
    }
    game.seconds(4);
    for (const std::string& text : texts) EXPECT_FALSE(game.sees(text));
}

TEST(Messages, ToastsHideNoTextsOfTheScreen) {
    constexpr float below = 180, above = 340;  // These lines enclose the only gap.
    TestGame game;
    Stand& screen = game.show<Stand>();
    // Lines stand at 20, 60, 100 and so on. Those at 220, 260 and 300 are left out, which makes
    // the gap.
    for (float y = 20; y < screen.size().height; y += 40)
        if (y <= below || y >= above) screen.label(fmt::format("line {}", y), {320, y});
    showToast("saved");
    game.seconds(1);
    const Rect area = areaOf("saved");
    // The margin of 10 keeps the toast off the letters of the lines and not just off their
    // positions.
    EXPECT_GT(area.y, below + 10);
    EXPECT_LT(area.y + area.height, above - 10);

    // Puts a text right in the middle of the toast.
    screen.label("comes later", {320, area.y + area.height / 2});
    game.seconds(1);
    const Rect now = areaOf("saved");
    // Without this, a toast that had vanished would pass the next check with an empty area.
    ASSERT_GT(now.height, 0);
    EXPECT_TRUE(now.y > area.y + area.height / 2 || now.y + now.height < area.y + area.height / 2 || now.x > 320 ||
                now.x + now.width < 320)
        << "the toast moves away from the new text";

    // There is no room for so much text beside the other lines, and it has no spaces to wrap at.
    // It must still stay within the height of the screen.
    const std::string endless(4000, 'o');
    showToast(endless);
    game.seconds(1);
    const Rect all = areaOf(endless);
    EXPECT_GT(all.height, 0);
    EXPECT_GE(all.y, 0);
    EXPECT_LE(all.y + all.height, screen.size().height);
}

TEST(Messages, RequestErrorsWithoutATextShowNoToast) {
    TestGame game;
    game.show<Stand>();
    // Only the difference counts, as the overlay may hold other nodes already.
    const std::size_t before = overlay().children().size();
    showRequestError({.kind = RequestError::Rejected, .errorCode = 10000});
    EXPECT_EQ(overlay().children().size(), before);
    showRequestError({.kind = RequestError::Rejected, .message = "没有这样的东西"});
    EXPECT_EQ(overlay().children().size(), before + 1);
}

TEST(Messages, ToastsAndAlertsOutliveTheirScreen) {
    // The three ways in which a screen can stop being the top one. The lambdas capture nothing, so
    // they fit a plain function pointer.
    const struct {
        const char* how;
        void (*change)();
    } changes[] = {{"replaced", [] { scenes().replaceAll(std::make_unique<Stand>()); }},
                   {"covered", [] { scenes().push(*scenes().topScene(), std::make_unique<Stand>()); }},
                   {"left", [] { scenes().pop(scenes().topScene()); }}};
    for (const auto& [how, change] : changes) {
        TestGame game;
        game.show<Stand>();
        // A second screen is needed so that "left" has one to return to.
        scenes().push(*scenes().topScene(), std::make_unique<Stand>());
        game.frames(1);
        showToast("saved");
        showAlert("read this");
        change();
        game.seconds(0.5);
        EXPECT_TRUE(game.sees("saved")) << how;
        game.tap("确定").gone("read this");
        // Together with the half second above, this is longer than a toast stays.
        game.seconds(4);
        EXPECT_FALSE(game.sees("saved")) << how;
    }
}

TEST(WaitingFeedback, TheWaitingSignShowsOnlyDuringLongRequests) {
    TestGame game;
    game.show<Stand>();
    NetworkFeedback face([] {});
    const auto spins = [&] { return game.sees("spinner"); };

    // Input is blocked at once, but the sign appears only after about 1.5 seconds: not yet at 1.4,
    // but at 1.6.
    auto one = face.showWaitingWhileHeld();
    EXPECT_TRUE(scenes().isScreenInputBlocked());
    game.seconds(1.4);
    EXPECT_FALSE(spins());
    one.reset();
    // This passes the moment at which the sign would have come, so releasing the hold must have
    // cancelled it.
    game.seconds(1);
    EXPECT_FALSE(spins() || scenes().isScreenInputBlocked());

    one = face.showWaitingWhileHeld();
    game.seconds(1.6);
    EXPECT_TRUE(spins());
    game.show<Stand>();  // The reply may come on another screen.
    EXPECT_TRUE(spins() && scenes().isScreenInputBlocked());
    one.reset();
    game.frames(1);
    EXPECT_FALSE(spins() || scenes().isScreenInputBlocked());

    one = face.showWaitingWhileHeld();
    game.seconds(15);
    // `one` is 15 seconds old here and 21 at the check below. By then it no longer counts: once
    // `other` is released, the input is free although `one` is still held.
    auto other = face.showWaitingWhileHeld();
    game.seconds(6);
    EXPECT_TRUE(game.sees("仍在等待"));
    EXPECT_TRUE(spins() && scenes().isScreenInputBlocked());
    other.reset();
    game.frames(1);
    EXPECT_FALSE(spins() || scenes().isScreenInputBlocked()) << "a request without a reply must not block the next one";

    auto& button = game.show<Stand>().makeChild<Button>("", "进入江湖", Size{200, 60});
    button.setPosition({300, 300});
    // Blocks only this button, and lasts until the end of the test.
    const InputBlock asked = button.blockInput();
    // Waits until an earlier message has gone, then touches the button directly and tells whether
    // the message came.
    const auto saysSo = [&] {
        game.seconds(6);
        EXPECT_FALSE(game.sees("仍在等待"));
        for (const auto phase : {Touch::Phase::Began, Touch::Phase::Ended})
            scenes().dispatchTouch(phase, button.sceneCenter());
        game.seconds(1);
        return game.sees("仍在等待");
    };
    // `one` is still held from above, so there is a request to wait for. After its release the
    // button remains blocked, but a tap on it says nothing.
    EXPECT_TRUE(saysSo()) << "tapping a waiting button says that it waits";
    one.reset();
    EXPECT_FALSE(saysSo());
}

TEST(WaitingFeedback, AnEndedSessionIsReportedOnce) {
    TestGame game;
    game.show<Stand>();
    int starts = 0;
    NetworkFeedback face([&] { ++starts; });
    face.showSessionEnded("log in again");
    // The first message is still open, so this call must add neither a second message nor a second
    // start.
    face.showSessionEnded("log in again");
    game.tap("确定").gone("log in again");
    EXPECT_EQ(starts, 1);
    face.showSessionEnded("and again");
    game.tap("确定");
    EXPECT_EQ(starts, 2);
    face.showSessionEnded("once more");
    game.show<Stand>();  // Another screen covered the message before it was read.
    face.showSessionEnded("and at last");
    game.tap("确定");
    // Two calls followed the second start, but only the message that was confirmed leads to
    // another.
    EXPECT_EQ(starts, 3);
}

TEST(ScreenCover, BlockedInputEndsOnReleaseTimeoutOrNotice) {
    TestGame game;
    game.show<Stand>();
    // A block ends at the first of three events: its release, the end of its time, or the notice
    // it names. In the last two cases `held` still exists, but it blocks nothing any more.
    InputBlock held = blockScreenInput(5);
    EXPECT_TRUE(scenes().isScreenInputBlocked());
    held.reset();
    EXPECT_FALSE(scenes().isScreenInputBlocked());

    held = blockScreenInput(5);
    game.seconds(4.9);
    EXPECT_TRUE(scenes().isScreenInputBlocked());
    game.seconds(0.2);
    EXPECT_FALSE(scenes().isScreenInputBlocked());

    held = blockScreenInput(5, "landed");
    // The notice works at once, without a frame in between.
    postNotice("landed");
    EXPECT_FALSE(scenes().isScreenInputBlocked());
}

TEST(ScreenCover, SpotlightsLeaveOnlyTheirHolesTouchable) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    int free = 0, masked = 0;
    screen.onTap(screen.label("free", {100, 300}), [&] { ++free; });
    screen.onTap(screen.label("masked", {100, 400}), [&] { ++masked; });
    // The hole is given as a weak reference to a node, not as a fixed area.
    Spotlight& mask = screen.makeChild<Spotlight>(std::vector<WeakRef<Node>>{screen.ui["free"]});
    game.tap("free");
    EXPECT_THROW(game.tap("masked"), Pilot::Failure);
    EXPECT_TRUE(scenes().dispatchKey(Key::Back)) << "the spotlight also takes the keys";

    screen.ui["free"].setPosition({500, 700});  // The hole moves with its node.
    game.seconds(0.2).tap("free");
    mask.destroy();
    game.tap("masked");
    // One tap before the move and one after it. The tap that failed under the mask was not counted
    // for the other label.
    EXPECT_EQ(free, 2);
    EXPECT_EQ(masked, 1);
}

// Resizing scales the open screen; only the next one gets another height.
TEST(ScreenCover, SpotlightsAndEffectsFillTheOpenScreenAfterAResize) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    // The window is resized while the screen is open, so the new nodes have to fit the size of the
    // screen and not that of the window.
    app().resizeWindow(640, 1386);
    const Spotlight& mask = screen.makeChild<Spotlight>(std::vector<WeakRef<Node>>{});
    const Effect& effect = screen.makeChild<Effect>("rain");
    EXPECT_EQ(mask.size(), screen.size());
    EXPECT_EQ(effect.size(), screen.size());
}

TEST(Messages, RepeatedToastsKeepTheirPlaceAndStayLonger) {
    TestGame game;
    game.show<Stand>();
    const std::size_t before = overlay().children().size();
    showToast("saved");
    game.seconds(2);
    const Node* const first = overlay().children().back().get();
    showToast("saved");
    // The second call reuses the node of the first, so the toast neither doubles nor jumps.
    EXPECT_EQ(overlay().children().size(), before + 1);
    EXPECT_EQ(overlay().children().back().get(), first);
    // Five seconds after the first call a single toast would be gone. This one is seen because its
    // time began again at 2 seconds; at 7 it has ended.
    game.seconds(3);
    EXPECT_TRUE(game.sees("saved"));
    game.seconds(2);
    EXPECT_FALSE(game.sees("saved"));
}

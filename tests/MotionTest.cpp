/*
 * Checks how popups, toasts and effect clips behave while they move. A closed popup leaves a copy
 * that fades for a moment, and the tests count the children of the screen to tell whether that
 * copy is there. Taps outside a popup go through tapBeside(), and game.seconds() moves the time to
 * either side of the moments that matter. The last test compares the look of an effect before and
 * after a clip starts.
 */
#include "engine/App.h"
#include "engine/Effect.h"
#include "tests/UiStand.h"
#include "ui/CountPopup.h"
#include "ui/Overlay.h"
#include "ui/QuestionPopup.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

// Taps the lower left corner, which lies outside every panel.
void tapBeside(TestGame& game) {
    const ScenePoint corner{5, 5};
    scenes().dispatchTouch(Touch::Phase::Began, corner);
    game.frames(2);
    scenes().dispatchTouch(Touch::Phase::Ended, corner);
    game.frames(1);
}

}  // namespace

TEST(PopupMotion, ClosedPopupsIgnoreTouchesWhileTheyFade) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    // The button lies in the middle of the screen, under the popup, so it gets the touch only if
    // the fading copy lets it through.
    int pressed = 0;
    screen.addChild(std::make_unique<Button>("", "below", Size{200, 80}), {.offset = Point{320, 480}})
        .setTapHandler([&] { ++pressed; });
    QuestionPopup& box = screen.open<QuestionPopup>({.text = "notice"});
    game.seconds(0.5);
    // Counted with the popup open, so an equal number after close() means that the copy has taken
    // its place.
    const std::size_t before = screen.children().size();
    box.close();
    EXPECT_FALSE(game.sees("notice"));
    EXPECT_EQ(screen.children().size(), before) << "a fading copy of the popup remains";
    // No frame has passed since close(), so the copy is still there.
    scenes().dispatchTouch(Touch::Phase::Began, {320, 480});
    scenes().dispatchTouch(Touch::Phase::Ended, {320, 480});
    EXPECT_EQ(pressed, 1);
    game.seconds(0.2);
    EXPECT_EQ(screen.children().size(), before - 1);
}

TEST(PopupMotion, ClosedPopupsFadeBelowThePopupsThatCoveredThem) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    QuestionPopup& lower = screen.open<QuestionPopup>({.text = "lower"});
    const QuestionPopup& upper = screen.open<QuestionPopup>({.text = "upper"});
    game.seconds(0.5);
    lower.close();
    // The copy of the lower popup must not be added on top, where it would cover the upper one for
    // a moment.
    EXPECT_EQ(screen.children().back().get(), &upper);
}

TEST(PopupMotion, HiddenPopupsStayInvisibleWhenTheyClose) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    // Counted before the popup opens, unlike in the first test: a hidden popup leaves no copy, so
    // the number is back at once.
    const std::size_t before = screen.children().size();
    QuestionPopup& box = screen.open<QuestionPopup>({.text = "notice"});
    game.seconds(0.5);
    box.setVisible(false);
    box.close();
    EXPECT_EQ(screen.children().size(), before);
}

TEST(PopupMotion, PopupsFadeOnWhileTheWindowIsResized) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    CountPopup& box = screen.open<CountPopup>({.title = "notice", .text = "notice", .maxCount = 5});
    game.seconds(0.5);
    box.close();
    app().resizeWindow(768, 1024);  // This lays out the popup's texts again.
    // Draws in the middle of the fade, right after the new layout.
    app().drawFrame();
    game.seconds(0.2);
    EXPECT_FALSE(game.sees("notice"));
}

TEST(PopupMotion, TapsOutsideCloseOnlyPopupsThatAskNothingAndWereSeen) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    // A popup with something to confirm asks a question, so a tap beside it must not answer it,
    // however long it has been open. It stays open below the next two.
    screen.open<QuestionPopup>({.text = "sure?", .onConfirmed = [] {}});
    game.seconds(1);
    tapBeside(game);
    EXPECT_TRUE(game.sees("sure?"));

    screen.open<QuestionPopup>({.text = "lower"});
    screen.open<QuestionPopup>({.text = "upper"});
    // A popup ignores taps beside it at first: 0.2 seconds are too few, while a full second more
    // is enough.
    game.seconds(0.2);
    tapBeside(game);
    EXPECT_TRUE(game.sees("upper")) << "the tap came too soon after the popup opened";
    game.seconds(1);
    tapBeside(game);
    EXPECT_FALSE(game.sees("upper"));
    // The lower popup has been open just as long, but its time counts only from when the upper one
    // is gone.
    tapBeside(game);
    EXPECT_TRUE(game.sees("lower")) << "the lower popup has only just been uncovered";
    game.seconds(1);
    tapBeside(game);
    EXPECT_FALSE(game.sees("lower"));
}

TEST(ToastMotion, RepeatedToastsKeepTheirPlaceAndStayLonger) {
    TestGame game;
    game.show<Stand>();
    const std::size_t before = overlay().children().size();
    showToast("saved");
    game.seconds(2);
    const Node* const first = overlay().children().back().get();
    showToast("saved");
    EXPECT_EQ(overlay().children().size(), before + 1);
    EXPECT_EQ(overlay().children().back().get(), first);
    // The toast is 5 seconds old here, but only 3 seconds have passed since it was repeated. Two
    // seconds later it must be gone.
    game.seconds(3);
    EXPECT_TRUE(game.sees("saved"));
    game.seconds(2);
    EXPECT_FALSE(game.sees("saved"));
}

TEST(EffectMotion, EffectClipsShowTheirFirstFrameAtOnceWithoutEvents) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    auto& card = screen.makeChild<Effect>("card");
    // Opacity and scale of the first part stand for the look of the whole effect.
    const auto look = [&] {
        return std::pair(card.children().front()->opacity255(), card.children().front()->scaleX());
    };
    game.frames(3);
    const auto rest = look();
    int told = 0;
    screen.runAction(card, playClip("born", {.eventHandlers = {{"atkEff", [&] { ++told; }}}}));
    // No frame has passed since the clip was started, so its first frame must have been applied at
    // once, but no event may have been sent yet.
    EXPECT_NE(look(), rest);
    EXPECT_EQ(told, 0);
    game.seconds(3);
    // The clip has had time to pass its event, which must be told exactly once.
    EXPECT_EQ(told, 1);
}

#include "engine/App.h"
#include "engine/Effect.h"
#include "tests/UiStand.h"
#include "ui/Ask.h"
#include "ui/CountBox.h"
#include "ui/Overlay.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

// Touches the lower left corner, which lies beside every panel.
void tapBeside(TestGame& game) {
    const ScreenPoint corner{5, 5};
    stage().touch(Touch::Phase::Began, corner);
    game.frames(2);
    stage().touch(Touch::Phase::Ended, corner);
    game.frames(1);
}

}  // namespace

TEST(PopupMotion, AClosedPopupIsGoneForTouchesWhileItFades) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    int pressed = 0;
    screen.add(std::make_unique<Button>("", "below", Size{200, 80}), {.at = Point{320, 480}}).setTap([&] {
        ++pressed;
    });
    Ask& box = screen.open<Ask>({.text = "notice"});
    game.seconds(0.5);
    const std::size_t before = screen.children().size();
    box.close();
    EXPECT_FALSE(game.sees("notice"));
    EXPECT_EQ(screen.children().size(), before) << "its last look is still there";
    stage().touch(Touch::Phase::Began, {320, 480});
    stage().touch(Touch::Phase::Ended, {320, 480});
    EXPECT_EQ(pressed, 1);
    game.seconds(0.2);
    EXPECT_EQ(screen.children().size(), before - 1);
}

TEST(PopupMotion, AClosedPopupFadesBelowWhatLayOverIt) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    Ask& lower = screen.open<Ask>({.text = "lower"});
    const Ask& upper = screen.open<Ask>({.text = "upper"});
    game.seconds(0.5);
    lower.close();
    EXPECT_EQ(screen.children().back().get(), &upper);
}

TEST(PopupMotion, AHiddenPopupIsNotSeenAgainWhenItCloses) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    const std::size_t before = screen.children().size();
    Ask& box = screen.open<Ask>({.text = "notice"});
    game.seconds(0.5);
    box.setVisible(false);
    box.close();
    EXPECT_EQ(screen.children().size(), before);
}

TEST(PopupMotion, AClosedPopupFadesOnWhileTheWindowChanges) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    CountBox& box = screen.open<CountBox>({.title = "notice", .text = "notice", .most = 5});
    game.seconds(0.5);
    box.close();
    app().resize(768, 1024);  // its texts are arranged anew
    app().draw();
    game.seconds(0.2);
    EXPECT_FALSE(game.sees("notice"));
}

TEST(PopupMotion, ATapBesideClosesOnlyWhatAsksNothingAndHasBeenSeen) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    screen.open<Ask>({.text = "sure?", .yes = [] {}});
    game.seconds(1);
    tapBeside(game);
    EXPECT_TRUE(game.sees("sure?"));

    screen.open<Ask>({.text = "lower"});
    screen.open<Ask>({.text = "upper"});
    game.seconds(0.2);
    tapBeside(game);
    EXPECT_TRUE(game.sees("upper")) << "the finger was on its way when it opened";
    game.seconds(1);
    tapBeside(game);
    EXPECT_FALSE(game.sees("upper"));
    tapBeside(game);
    EXPECT_TRUE(game.sees("lower")) << "it has just come to light";
    game.seconds(1);
    tapBeside(game);
    EXPECT_FALSE(game.sees("lower"));
}

TEST(ToastMotion, AMessageToldAgainKeepsItsPlaceAndStaysLonger) {
    TestGame game;
    game.show<Stand>();
    const std::size_t before = overlay().children().size();
    toast("saved");
    game.seconds(2);
    const Node* const first = overlay().children().back().get();
    toast("saved");
    EXPECT_EQ(overlay().children().size(), before + 1);
    EXPECT_EQ(overlay().children().back().get(), first);
    game.seconds(3);
    EXPECT_TRUE(game.sees("saved"));
    game.seconds(2);
    EXPECT_FALSE(game.sees("saved"));
}

TEST(EffectMotion, AMovementTakesItsFirstPoseAtOnceAndTellsNothingYet) {
    TestGame game;
    Stand& screen = game.show<Stand>();
    auto& card = screen.make<Effect>("card");
    const auto look = [&] { return std::pair(card.children().front()->opacity(), card.children().front()->scaleX()); };
    game.frames(3);
    const auto rest = look();
    int told = 0;
    screen.run(card, play("born", {.events = {{"atkEff", [&] { ++told; }}}}));
    EXPECT_NE(look(), rest);
    EXPECT_EQ(told, 0);
    game.seconds(3);
    EXPECT_EQ(told, 1);
}

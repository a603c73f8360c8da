/*
 * These tests pin down when work bound to a scope runs and when it stops: timers, actions, notices
 * and deferred callbacks. Each starts some work on the fixture's scene or on a node in it, steps
 * the game by frames or seconds and then compares a count or a string. Sixty frames make one
 * second, which most of the expected numbers build on. Work ends with the scope that started it,
 * even when it acts on another node.
 */
#include "engine/Control.h"
#include "engine/PendingCalls.h"
#include "engine/Scope.h"
#include "engine/TaskScheduler.h"
#include "game/Player/LevelUpPopup.h"
#include "game/Story/StoryPopup.h"
#include "net/Refetch.h"
#include "tests/TestGame.h"
#include "ui/CardPickView.h"
#include "ui/Prefetch.h"
#include "ui/RewardsView.h"

namespace {

struct ScopeTest : testing::Test {
    TestGame game;
    Scene& scene = game.show<Scene>();
    int count = 0;
    // The handler counts through the fixture, so one copy of it can serve several timers, actions
    // and notices in a test.
    Scope::Handler counts = [this] { ++count; };
};

TEST_F(ScopeTest, GameTimersCatchUpAndRealTimersRunOnceAFrame) {
    scene.runEvery(0.001, counts);
    game.frames(60);
    // Sixty frames last one second, which holds 1000 intervals. A frame therefore runs the handler
    // 16 or 17 times.
    EXPECT_NEAR(count, 1000, 1);

    Scene& other = game.show<Scene>();
    count = 0;
    other.runEvery(0.001, counts, {.usesRealTime = true});
    game.frames(60);
    EXPECT_EQ(count, 60);
}

TEST_F(ScopeTest, TimersAndActionsOfOneLengthEndInTheSameFrame) {
    std::vector<int> frames(3, 0);
    int now = 0;
    scene.runAfter(0.5, [&] { frames[0] = now; });
    scene.runAction(scene, wait(0.5), [&] { frames[1] = now; });
    // The steps add up to 0.5 seconds. The time left over from one step must pass to the next, or
    // this would end later than the single wait.
    scene.runAction(scene, sequence(wait(0.2), wait(0.1), moveBy(0.2, {1, 0})), [&] { frames[2] = now; });
    // The handlers read the loop variable by reference, so each stores the number of the frame in
    // which it ran. Half a second is 30 frames.
    for (now = 1; now < 60; ++now) game.frames(1);
    EXPECT_EQ(frames, (std::vector{30, 30, 30}));
}

TEST_F(ScopeTest, TheTimeScaleOfAParentAppliesToTimersOfItsChildren) {
    auto& widget = scene.makeChild<Widget>();
    widget.runEvery(0.1, counts);
    scene.setTimeScale(2);
    // At double speed this is 2.002 seconds, or 20 intervals. The extra thousandth keeps the last
    // call from depending on rounding.
    game.seconds(1.001);
    EXPECT_EQ(count, 20);
    scene.setTimeScale(0);
    game.seconds(1);
    EXPECT_EQ(count, 20);
}

TEST_F(ScopeTest, TimerHandlersMayEndTheirTimerScopeOrNode) {
    struct Case {
        const char* what;
        std::function<void(Widget&, TaskHandle&)> end;
    };
    const Case cases[] = {
        {"its timer", [](Widget&, TaskHandle& timer) { timer.stop(); }},
        {"its scope", [](Widget& widget, TaskHandle&) { widget.cancelAll(); }},
        {"its node", [](Widget& widget, TaskHandle&) { widget.destroy(); }},
        {"its parent", [](Widget& widget, TaskHandle&) { widget.parent()->destroy(); }},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(one.what);
        count = 0;
        // The node in between gives the last case a parent to destroy without ending the scene
        // that all cases share.
        auto& widget = scene.makeChild<Node>().makeChild<Widget>();
        TaskHandle timer;
        std::string lives = "what the handler holds outlives its own end";
        // The interval is much shorter than a frame, so a timer that only stopped at the next
        // frame would count more than once. The string is captured by value and read after the
        // end, when the widget may be gone.
        timer = widget.runEvery(0.001, [&, lives] {
            ++count;
            one.end(widget, timer);
            EXPECT_EQ(lives.back(), 'd');
        });
        game.frames(5);
        EXPECT_EQ(count, 1);
        EXPECT_FALSE(timer.isRunning());
    }
}

TEST_F(ScopeTest, CancelledScopesCanBeUsedAgain) {
    Scope phase(&scene);
    phase.runEvery(0.1, counts);
    auto late = phase.onlyWhileAlive(counts);
    phase.onNotice("news", counts);
    phase.runAction(scene, wait(0.1), counts);
    phase.cancelAll();
    // New work adds 100 and cancelled work would add 1, so a result of exactly 100 proves both
    // that the scope works again and that nothing old survived.
    phase.runAfter(0.1, [this] { count += 100; });
    late();
    postNotice("news");
    game.seconds(1);
    EXPECT_EQ(count, 100);
}

TEST_F(ScopeTest, NoticesReachOnlyThoseWhoListenedWhenTheyWerePosted) {
    auto& other = scene.makeChild<Widget>();
    std::string heard;
    scene.onNotice("gold", [&](const std::any& what) {
        heard += "a" + std::to_string(std::any_cast<int>(what));
        other.destroy();
        scene.onNotice("gold", [&] { heard += "c"; });
    });
    other.onNotice("gold", [&] { heard += "b"; });
    postNotice("gold", 1);
    // The first handler destroys the second listener before its turn, and the listener added
    // during the post has to wait for the next one.
    EXPECT_EQ(heard, "a1");
    postNotice("gold", 2);
    // This post reaches the listener added by the first. The one added just now stays silent, so
    // "c" appears once.
    EXPECT_EQ(heard, "a1a2c");
}

TEST_F(ScopeTest, NodesOutsideTheActiveSceneReceiveTheLastNoticeLater) {
    std::string heard;
    auto& page = scene.makeChild<Widget>();
    page.onNotice("gold",
                  [&](const std::any& what) { heard += "gold " + std::to_string(std::any_cast<int>(what)) + " "; });
    page.onNotice("name", [&] { heard += "name "; });

    // Two notices are posted while the page is away. On its return it gets only the last value,
    // once. Nobody posted "name", so that handler must stay silent.
    const auto comeAndGo = [&](auto leave, auto back) {
        heard.clear();
        leave();
        game.frames(1);
        postNotice("gold", 1);
        postNotice("gold", 2);
        game.frames(1);
        EXPECT_EQ(heard, "");
        back();
        game.frames(2);
        EXPECT_EQ(heard, "gold 2 ");
    };
    comeAndGo([] { scenes().push(*scenes().topScene(), std::make_unique<Scene>()); },
              [] { scenes().pop(scenes().topScene()); });
    std::unique_ptr<Node> kept;
    comeAndGo([&] { kept = page.detach(); }, [&] { scene.addChild(std::move(kept)); });

    heard.clear();
    auto fresh = std::make_unique<Widget>();  // This widget is built, but not shown yet.
    fresh->onNotice("news", [&](const std::any& what) { heard += std::to_string(std::any_cast<int>(what)); });
    postNotice("news", 2);
    postNotice("news", 3);
    scene.addChild(std::move(fresh));
    game.frames(2);
    EXPECT_EQ(heard, "3");
}

TEST_F(ScopeTest, CoveredScenesPauseTheirTimersUnlessToldOtherwise) {
    int always = 0;
    auto& thing = scene.makeChild<Node>();
    scene.runEvery(0.1, counts);
    scene.runEvery(0.1, [&] { ++always; }, {.runsBelowOtherScenes = true});
    scene.runAction(thing, moveBy(1, {100, 0}));
    game.frames(30);
    scenes().push(*scenes().topScene(), std::make_unique<Scene>());
    game.seconds(3);
    // The timer ran for half a second before it was covered, which makes 5 calls. The other ran
    // for 3.5 seconds, which makes 35, and the movement stopped halfway.
    EXPECT_NEAR(count, 5, 1);
    EXPECT_NEAR(always, 35, 1);
    EXPECT_NEAR(thing.position().x, 50, 2);
    scenes().pop(scenes().topScene());
    game.seconds(1);
    EXPECT_NEAR(thing.position().x, 100, 0.01);
}

TEST_F(ScopeTest, TimersStartedInAConstructorBeginWhenTheSceneEnters) {
    auto next = std::make_unique<Scene>();
    next->runEvery(0.01, counts);
    next->runAction(*next, moveTo(0.1, {5, 5}), counts);
    game.seconds(1);
    EXPECT_EQ(count, 0);
    scenes().replaceAll(std::move(next));
    game.seconds(0.105);
    // Time starts to count when the scene enters: ten timer calls and the end of the one movement
    // make 11.
    EXPECT_NEAR(count, 11, 1);
}

TEST_F(ScopeTest, CompletionCallbacksNeverRunInsideTheCall) {
    // The functions below pass different arguments to their callbacks, so this one accepts
    // whatever comes.
    const auto one = [this](const auto&...) { ++count; };
    auto& cards = scene.makeChild<CardPickView>();
    // These calls have little or nothing to do and could finish at once. The callback must still
    // wait until the caller has returned, and then run exactly once.
    const std::pair<const char*, std::function<void()>> calls[] = {
        {"callAfterCurrentHandler", [&] { callAfterCurrentHandler(scene, one); }},
        {"sendAll", [&] { sendAll(scene, {}, one); }},
        {"prefetchOrShowError", [&] { prefetchOrShowError(scene, {}, one); }},
        {"refetch", [&] { refetch(scene, std::vector<Request>{}, one); }},
        {"showRewards", [&] { showRewards({}, "", one); }},
        {"addLevelUpGainsAndCelebrate", [&] { addLevelUpGainsAndCelebrate(scene, one); }},
        {"playStageStoryOnce", [&] { playStageStoryOnce(scene, 0, one); }},
        {"dealCards", [&] { cards.dealCards({}, one); }},
    };
    for (const auto& [name, call] : calls) {
        count = 0;
        call();
        EXPECT_EQ(count, 0) << name;
        game.frames(2);
        EXPECT_EQ(count, 1) << name;
    }
}

TEST_F(ScopeTest, TappedButtonsStayDisabledUntilTheirDeferredCallHasRun) {
    auto& button = scene.makeChild<Button>("", "", Size{50, 50});
    button.setTapHandler([&] {
        callAfterCurrentHandler(scene, [&] {
            ++count;
            EXPECT_EQ(Control::ofRunningHandler(), WeakRef<Control>(button))
                << "requests from the deferred call keep the button disabled";
        });
    });
    button.triggerTap();
    // The tap handler has returned, but the call it deferred is still waiting and keeps the button
    // disabled against a second tap.
    EXPECT_FALSE(button.isEnabledAndUnblocked());
    game.frames(2);
    EXPECT_EQ(count, 1);
    EXPECT_TRUE(button.isEnabledAndUnblocked());
}

TEST_F(ScopeTest, ActionsShowTheirFirstFrameBeforeAnythingIsDrawn) {
    auto& newcomer = scene.makeChild<Node>();
    const Action fadeIn = tween(1, [](Node& node, float share) { node.setOpacity(255 * share); });
    // The action starts inside a frame. Its first step must apply in that same frame, or the node
    // would be drawn once at its former opacity.
    app().runFrame([&] { scene.runAction(newcomer, fadeIn); });
    EXPECT_EQ(newcomer.opacity255(), 0);
    game.frames(30);
    EXPECT_NEAR(newcomer.opacity255(), 127.5, 1) << "the first frame takes no time";
}

TEST_F(ScopeTest, ActionsThatEndInTheirFirstFrameReportItOnce) {
    int calls = 0;
    app().runFrame([&] { scene.runAction(scene, call([&] { ++calls; }), counts); });
    // The action itself takes no time, but its end is reported in a later frame.
    EXPECT_EQ(count, 0);
    game.frames(3);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(count, 1);
}

TEST_F(ScopeTest, DestroyedWidgetsReleaseWhatTheirHandlersHeld) {
    auto held = std::make_shared<int>();
    auto& widget = scene.makeChild<Widget>();
    widget.onNotice("news", [held] {});
    widget.runAfter(100, [held] {});
    // This action runs on the scene and would never end by itself. It must stop because the widget
    // started it.
    widget.runAction(scene, repeatForever(wait(1)), [held] {});
    widget.destroy();
    postNotice("news");
    game.frames(1);
    // Only the local pointer is left, so the notice, the timer and the action have all let go of
    // their copies.
    EXPECT_EQ(held.use_count(), 1);
    EXPECT_EQ(taskScheduler().taskCount(), 0u);
}

}  // namespace

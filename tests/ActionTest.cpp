/*
 * Runs actions on nodes of a test scene and checks where the nodes end up, how often the end
 * handler is called and what the task handle reports. Tests that run actions share one pattern:
 * start an action, advance the game's clock with `frames` or `seconds`, then compare. The fixture
 * is built anew for each test, so its node starts untouched and its counter at zero.
 */
#include "engine/Action.h"
#include "tests/TestGame.h"

namespace {

struct ActionTest : testing::Test {
    TestGame game;
    // Members are initialised in this order and depend on it: the scene comes from the game, and
    // the node from the scene.
    Scene& scene = game.show<Scene>();
    Node& thing = scene.makeChild<Node>(Size{10, 10});
    int ends = 0;
    Scope::Handler end = [this] { ++ends; };
};

TEST_F(ActionTest, ActionsReachTheirTargets) {
    scene.runAction(thing,
                    together(moveTo(0.5, {30, 40}), scaleTo(0.5, 2, 3), rotateTo(0.5, 90), fadeTo(0.5, 0),
                             tintTo(0.5, {10, 20, 30, 255})),
                    end);
    game.seconds(0.25);
    // Half of the 0.5 s has passed, so x is near 30 / 2 = 15 and the opacity near 255 / 2. The
    // tolerances leave room for whole frames.
    EXPECT_NEAR(thing.position().x, 15, 1);
    EXPECT_NEAR(thing.opacity255(), 127, 5);
    game.seconds(0.3);
    // 0.55 s have passed, more than the actions last, so the targets must be met exactly and not
    // just approached.
    EXPECT_EQ(thing.position(), (Point{30, 40}));
    EXPECT_EQ(thing.scaleY(), 3);
    EXPECT_EQ(thing.rotationDegrees(), 90);
    EXPECT_EQ(thing.opacity255(), 0);
    EXPECT_EQ(thing.tint(), (Color{10, 20, 30, 255}));
    EXPECT_EQ(ends, 1);
}

TEST_F(ActionTest, EasingsGoSmoothlyFromStartToEnd) {
    for (const Easing ease :
         {Easing::Linear, Easing::In, Easing::Out, Easing::InOut, Easing::Back, Easing::Bounce, Easing::Elastic}) {
        EXPECT_NEAR(easedProgress(ease, 0), 0, 1e-3) << int(ease);
        EXPECT_NEAR(easedProgress(ease, 1), 1, 1e-3) << int(ease);
        // Only the change between neighbouring points is limited, so a curve may still overshoot 1
        // or turn back on its way.
        for (float t = 0; t < 1; t += 0.01f)
            EXPECT_LT(std::abs(easedProgress(ease, t + 0.01f) - easedProgress(ease, t)), 0.2)
                << int(ease) << " jumps at " << t;
    }
}

TEST_F(ActionTest, UnusedTimeGoesToTheNextAction) {
    std::string order;
    const auto say = [&](const char* what) { return call([&order, what] { order += what; }); };
    scene.runAction(
        thing, sequence(say("a"), repeat(3, sequence(wait(0.001), say("b"))), moveBy(0.001, {7, 0}), say("c")), end);
    // The waits and the move need 3 × 0.001 + 0.001 = 0.004 s, which fits into a single frame. An
    // action that waited for the next frame to start would leave the order incomplete.
    game.frames(1);
    EXPECT_EQ(order, "abbbc");
    EXPECT_EQ(thing.position().x, 7);
    EXPECT_EQ(ends, 1);

    int turns = 0;
    scene.runAction(thing, repeatForever(sequence(wait(0.001), call([&] { ++turns; }))));
    game.frames(60);
    // 60 frames are about one second, so a wait of 1 ms repeats about 1000 times. Losing the rest
    // of each frame would give only about 60 turns.
    EXPECT_NEAR(turns, 1000, 2);
}

TEST_F(ActionTest, TwoMoveByActionsAddUp) {
    scene.runAction(thing, moveBy(0.2, {10, 0}));
    // This overlaps the first move for 0.2 s. Each must add its own share, since writing an
    // absolute position would wipe out the other's progress.
    scene.runAction(thing, moveBy(0.3, {0, 20}, Easing::InOut));
    game.seconds(0.4);
    EXPECT_NEAR(thing.position().x, 10, 0.01);
    EXPECT_NEAR(thing.position().y, 20, 0.01);
}

TEST_F(ActionTest, ActionsInRealTimeIgnoreTheTimeScale) {
    scene.setTimeScale(0);
    scene.runAction(thing, moveBy(0.5, {10, 0}), {}, {.usesRealTime = true});
    game.seconds(0.6);
    EXPECT_NEAR(thing.position().x, 10, 0.01);
}

// The handler must not be called inside the call that ends the action, either.
TEST_F(ActionTest, EndHandlersAreCalledExactlyOnce) {
    struct Case {
        const char* what;
        std::function<void(ActionTest&, Node&, TaskHandle&)> stop;
        // The calls expected after `stop`. Cancelling the whole scope is the one case that expects
        // none.
        int ends = 1;
    };
    const Case cases[] = {
        {"by itself", [](ActionTest&, Node&, TaskHandle&) {}},
        {"stopped", [](ActionTest&, Node&, TaskHandle& run) { run.stop(); }},
        {"all stopped", [](ActionTest& t, Node& node, TaskHandle&) { t.scene.stopOwnActions(node); }},
        {"node removed", [](ActionTest&, Node& node, TaskHandle&) { node.destroy(); }},
        {"parent removed", [](ActionTest&, Node& node, TaskHandle&) { node.parent()->destroy(); }},
        {"stopped and removed", [](ActionTest&, Node& node, TaskHandle& run) { run.stop(), node.destroy(); }},
        {"removed by another action",
         [](ActionTest& t, Node& node, TaskHandle&) { t.scene.runAction(node, destroySelf()); }},
        {"the scope ended", [](ActionTest& t, Node&, TaskHandle&) { t.scene.cancelAll(); }, 0},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(one.what);
        // The node gets a parent of its own, so that the case that destroys the parent leaves the
        // scene intact for the next case.
        Node& node = scene.makeChild<Node>().makeChild<Node>();
        TaskHandle run = scene.runAction(node, moveBy(1, {10, 0}), end);
        game.frames(3);
        ends = 0;
        one.stop(*this, node, run);
        EXPECT_EQ(ends, 0);
        // Two seconds outlast the move of one second, so the case that stops nothing ends as well.
        game.seconds(2);
        EXPECT_EQ(ends, one.ends);
        EXPECT_FALSE(run.isRunning());
    }
}

TEST_F(ActionTest, EndHandlersOfEndlessActionsAreNeverCalled) {
    TaskHandle run = scene.runAction(thing, sequence(wait(0.1), repeatForever(rotateTo(0.5, 90))), end);
    game.seconds(1);
    run.stop();
    EXPECT_FALSE(run.isRunning());
    scene.runAction(thing, repeatForever(wait(1)), end);
    game.frames(1);
    thing.destroy();
    game.seconds(1);
    EXPECT_EQ(ends, 0);
}

TEST_F(ActionTest, AnActionCanStopItselfAndDestroyItsNode) {
    std::string order;
    TaskHandle run;
    // The first call uses `run` by reference, so it must happen after `runAction` has returned and
    // the handle has been assigned.
    run = scene.runAction(thing, sequence(call([&] { order += "a", run.stop(); }), call([&] { order += "b"; })), end);
    game.frames(2);
    EXPECT_EQ(order, "a");
    EXPECT_EQ(ends, 1);
    scene.runAction(thing, together(sequence(wait(0.01), destroySelf()), moveBy(1, {100, 0}), repeat(9, wait(0.1))),
                    end);
    // The node goes after 0.01 s, which ends the whole group early and adds one call, although its
    // other branches had time left.
    game.seconds(2);
    EXPECT_EQ(ends, 2);
}

TEST_F(ActionTest, AnEndHandlerCanStartTheNextAction) {
    std::function<void()> again = [&] {
        // The first call is made by hand and the fifth starts nothing, so four moves of 1 run and
        // x ends at 4.
        if (++ends < 5) scene.runAction(thing, moveBy(0.05, {1, 0}), again);
    };
    again();
    game.seconds(1);
    EXPECT_EQ(ends, 5);
    EXPECT_NEAR(thing.position().x, 4, 0.01);
}

}  // namespace

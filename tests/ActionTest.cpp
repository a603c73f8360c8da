#include "engine/Action.h"
#include "tests/TestGame.h"

namespace {

struct ActionTest : testing::Test {
    TestGame game;
    Scene& scene = game.show<Scene>();
    Node& thing = scene.make<Node>(Size{10, 10});
    int ends = 0;
    Scope::Handler end = [this] { ++ends; };
};

TEST_F(ActionTest, EachGetsWhereItIsToldTo) {
    scene.run(thing,
              together(moveTo(0.5, {30, 40}), scaleTo(0.5, 2, 3), rotateTo(0.5, 90), fadeTo(0.5, 0),
                       tintTo(0.5, {10, 20, 30, 255})),
              end);
    game.seconds(0.25);
    EXPECT_NEAR(thing.position().x, 15, 1);
    EXPECT_NEAR(thing.opacity(), 127, 5);
    game.seconds(0.3);
    EXPECT_EQ(thing.position(), (Point{30, 40}));
    EXPECT_EQ(thing.scaleY(), 3);
    EXPECT_EQ(thing.rotation(), 90);
    EXPECT_EQ(thing.opacity(), 0);
    EXPECT_EQ(thing.color(), (Color{10, 20, 30, 255}));
    EXPECT_EQ(ends, 1);
}

TEST_F(ActionTest, EveryEasingGoesFromStartToEnd) {
    for (const Ease ease : {Ease::Linear, Ease::In, Ease::Out, Ease::InOut, Ease::Back, Ease::Bounce, Ease::Elastic}) {
        EXPECT_NEAR(eased(ease, 0), 0, 1e-3) << int(ease);
        EXPECT_NEAR(eased(ease, 1), 1, 1e-3) << int(ease);
        for (float t = 0; t < 1; t += 0.01f)  // without a jump on the way
            EXPECT_LT(std::abs(eased(ease, t + 0.01f) - eased(ease, t)), 0.2) << int(ease) << " at " << t;
    }
}

TEST_F(ActionTest, TimeLeftOverGoesOnToTheNext) {
    std::string order;
    const auto say = [&](const char* what) { return call([&order, what] { order += what; }); };
    scene.run(thing, sequence(say("a"), repeat(3, sequence(wait(0.001), say("b"))), moveBy(0.001, {7, 0}), say("c")),
              end);
    game.frames(1);
    EXPECT_EQ(order, "abbbc");
    EXPECT_EQ(thing.position().x, 7);
    EXPECT_EQ(ends, 1);

    int turns = 0;
    scene.run(thing, forever(sequence(wait(0.001), call([&] { ++turns; }))));
    game.frames(60);
    EXPECT_NEAR(turns, 1000, 2);
}

TEST_F(ActionTest, TwoMovesByAddUp) {
    scene.run(thing, moveBy(0.2, {10, 0}));
    scene.run(thing, moveBy(0.3, {0, 20}, Ease::InOut));
    game.seconds(0.4);
    EXPECT_NEAR(thing.position().x, 10, 0.01);
    EXPECT_NEAR(thing.position().y, 20, 0.01);
}

// However it ends, and never inside the call that asked for it.
TEST_F(ActionTest, AnEndComesExactlyOnce) {
    struct Case {
        const char* what;
        std::function<void(ActionTest&, Node&, Running&)> stop;
        int ends = 1;
    };
    const Case cases[] = {
        {"by itself", [](ActionTest&, Node&, Running&) {}},
        {"stopped", [](ActionTest&, Node&, Running& run) { run.stop(); }},
        {"all stopped", [](ActionTest& t, Node& node, Running&) { t.scene.stop(node); }},
        {"node removed", [](ActionTest&, Node& node, Running&) { node.remove(); }},
        {"parent removed", [](ActionTest&, Node& node, Running&) { node.parent()->remove(); }},
        {"stopped and removed", [](ActionTest&, Node& node, Running& run) { run.stop(), node.remove(); }},
        {"removed by another action", [](ActionTest& t, Node& node, Running&) { t.scene.run(node, removeSelf()); }},
        {"the scope ended", [](ActionTest& t, Node&, Running&) { t.scene.end(); }, 0},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(one.what);
        Node& node = scene.make<Node>().make<Node>();
        Running run = scene.run(node, moveBy(1, {10, 0}), end);
        game.frames(3);
        ends = 0;
        one.stop(*this, node, run);
        EXPECT_EQ(ends, 0);
        game.seconds(2);
        EXPECT_EQ(ends, one.ends);
        EXPECT_FALSE(run.going());
    }
}

TEST_F(ActionTest, ALoopHasNoEnd) {
    Running run = scene.run(thing, sequence(wait(0.1), forever(rotateTo(0.5, 90))), end);
    game.seconds(1);
    run.stop();
    scene.run(thing, forever(wait(1)), end);
    game.frames(1);
    thing.remove();
    game.seconds(1);
    EXPECT_EQ(ends, 0);
}

TEST_F(ActionTest, AStepMayStopItsOwnRunOrRemoveItsNode) {
    std::string order;
    Running run;
    run = scene.run(thing, sequence(call([&] { order += "a", run.stop(); }), call([&] { order += "b"; })), end);
    game.frames(2);
    EXPECT_EQ(order, "a");
    EXPECT_EQ(ends, 1);
    scene.run(thing, together(sequence(wait(0.01), removeSelf()), moveBy(1, {100, 0}), repeat(9, wait(0.1))), end);
    game.seconds(2);
    EXPECT_EQ(ends, 2);
}

TEST_F(ActionTest, AnEndMayStartTheNext) {
    std::function<void()> again = [&] {
        if (++ends < 5) scene.run(thing, moveBy(0.05, {1, 0}), again);
    };
    again();
    game.seconds(1);
    EXPECT_EQ(ends, 5);
    EXPECT_NEAR(thing.position().x, 4, 0.01);
}

}  // namespace

#include "engine/Control.h"
#include "engine/Scope.h"
#include "engine/Soon.h"
#include "engine/Tasks.h"
#include "game/Player/LevelUp.h"
#include "game/Story/Story.h"
#include "net/Renew.h"
#include "tests/TestGame.h"
#include "ui/AskFirst.h"
#include "ui/CardFlip.h"
#include "ui/RewardView.h"

namespace {

struct ScopeTest : testing::Test {
    TestGame game;
    Scene& scene = game.show<Scene>();
    int count = 0;
    Scope::Handler counts = [this] { ++count; };
};

TEST_F(ScopeTest, GameTimeMakesEveryStepAndRealTimeOneAFrame) {
    scene.every(0.001, counts);
    game.frames(60);
    EXPECT_NEAR(count, 1000, 1);

    Scene& other = game.show<Scene>();
    count = 0;
    other.every(0.001, counts, {.real = true});
    game.frames(60);
    EXPECT_EQ(count, 60);
}

TEST_F(ScopeTest, TimersAndActionsOfOneLengthEndTogether) {
    std::vector<int> frames(3, 0);
    int now = 0;
    scene.after(0.5, [&] { frames[0] = now; });
    scene.run(scene, wait(0.5), [&] { frames[1] = now; });
    scene.run(scene, sequence(wait(0.2), wait(0.1), moveBy(0.2, {1, 0})), [&] { frames[2] = now; });
    for (now = 1; now < 60; ++now) game.frames(1);
    EXPECT_EQ(frames, (std::vector{30, 30, 30}));
}

TEST_F(ScopeTest, SpeedOfAParentAppliesToTimersBelow) {
    auto& widget = scene.make<Widget>();
    widget.every(0.1, counts);
    scene.setSpeed(2);
    game.seconds(1.001);
    EXPECT_EQ(count, 20);
    scene.setSpeed(0);
    game.seconds(1);
    EXPECT_EQ(count, 20);
}

TEST_F(ScopeTest, AHandlerMayEndAnythingItRunsIn) {
    struct Case {
        const char* what;
        std::function<void(Widget&, Running&)> end;
    };
    const Case cases[] = {
        {"its timer", [](Widget&, Running& timer) { timer.stop(); }},
        {"its scope", [](Widget& widget, Running&) { widget.end(); }},
        {"its node", [](Widget& widget, Running&) { widget.remove(); }},
        {"its parent", [](Widget& widget, Running&) { widget.parent()->remove(); }},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(one.what);
        count = 0;
        auto& widget = scene.make<Node>().make<Widget>();
        Running timer;
        std::string lives = "what the handler holds outlives its own end";
        timer = widget.every(0.001, [&, lives] {
            ++count;
            one.end(widget, timer);
            EXPECT_EQ(lives.back(), 'd');
        });
        game.frames(5);
        EXPECT_EQ(count, 1);
        EXPECT_FALSE(timer.going());
    }
}

TEST_F(ScopeTest, AnEndedScopeStartsAnew) {
    Scope phase(&scene);
    phase.every(0.1, counts);
    auto late = phase.guard(counts);
    phase.on("news", counts);
    phase.run(scene, wait(0.1), counts);
    phase.end();
    phase.after(0.1, [this] { count += 100; });
    late();
    post("news");
    game.seconds(1);
    EXPECT_EQ(count, 100);
}

TEST_F(ScopeTest, NoticesReachThoseWhoListenedWhenTheyWerePosted) {
    auto& other = scene.make<Widget>();
    std::string heard;
    scene.on("gold", [&](const std::any& what) {
        heard += "a" + std::to_string(std::any_cast<int>(what));
        other.remove();
        scene.on("gold", [&] { heard += "c"; });
    });
    other.on("gold", [&] { heard += "b"; });
    post("gold", 1);
    EXPECT_EQ(heard, "a1");
    post("gold", 2);
    EXPECT_EQ(heard, "a1a2c");
}

TEST_F(ScopeTest, TheLastPostOfEachNoticeWaitsForWhoeverIsOffTheStage) {
    std::string heard;
    auto& page = scene.make<Widget>();
    page.on("gold", [&](const std::any& what) { heard += "gold " + std::to_string(std::any_cast<int>(what)) + " "; });
    page.on("name", [&] { heard += "name "; });

    const auto comeAndGo = [&](auto leave, auto back) {
        heard.clear();
        leave();
        game.frames(1);
        post("gold", 1);
        post("gold", 2);
        game.frames(1);
        EXPECT_EQ(heard, "");
        back();
        game.frames(2);
        EXPECT_EQ(heard, "gold 2 ");
    };
    comeAndGo([] { stage().push(*stage().scene(), std::make_unique<Scene>()); }, [] { stage().pop(stage().scene()); });
    std::unique_ptr<Node> kept;
    comeAndGo([&] { kept = page.take(); }, [&] { scene.add(std::move(kept)); });

    heard.clear();
    auto fresh = std::make_unique<Widget>();  // built, but not shown yet
    fresh->on("news", [&](const std::any& what) { heard += std::to_string(std::any_cast<int>(what)); });
    post("news", 2);
    post("news", 3);
    scene.add(std::move(fresh));
    game.frames(2);
    EXPECT_EQ(heard, "3");
}

TEST_F(ScopeTest, WhatIsCoveredStandsStillUnlessToldOtherwise) {
    int always = 0;
    auto& thing = scene.make<Node>();
    scene.every(0.1, counts);
    scene.every(0.1, [&] { ++always; }, {.whileCovered = true});
    scene.run(thing, moveBy(1, {100, 0}));
    game.frames(30);
    stage().push(*stage().scene(), std::make_unique<Scene>());
    game.seconds(3);
    EXPECT_NEAR(count, 5, 1);
    EXPECT_NEAR(always, 35, 1);
    EXPECT_NEAR(thing.position().x, 50, 2);
    stage().pop(stage().scene());
    game.seconds(1);
    EXPECT_NEAR(thing.position().x, 100, 0.01);
}

TEST_F(ScopeTest, WhatAConstructorRegistersBeginsWhenTheSceneEnters) {
    auto next = std::make_unique<Scene>();
    next->every(0.01, counts);
    next->run(*next, moveTo(0.1, {5, 5}), counts);
    game.seconds(1);
    EXPECT_EQ(count, 0);
    stage().replace(std::move(next));
    game.seconds(0.105);
    EXPECT_NEAR(count, 11, 1);
}

TEST_F(ScopeTest, AnEndNeverComesInsideTheCall) {
    const auto one = [this](const auto&...) { ++count; };
    auto& cards = scene.make<CardFlip>();
    const std::pair<const char*, std::function<void()>> calls[] = {
        {"soon", [&] { soon(scene, one); }},
        {"sendAll", [&] { sendAll(scene, {}, one); }},
        {"askFirst", [&] { askFirst(scene, {}, one); }},
        {"renew", [&] { renew(scene, std::vector<Question>{}, one); }},
        {"showRewards", [&] { showRewards({}, "", one); }},
        {"celebrateLevel", [&] { celebrateLevel(scene, one); }},
        {"tellBeforeStage", [&] { tellBeforeStage(scene, 0, one); }},
        {"CardFlip", [&] { cards.open({}, one); }},
    };
    for (const auto& [name, call] : calls) {
        count = 0;
        call();
        EXPECT_EQ(count, 0) << name;
        game.frames(2);
        EXPECT_EQ(count, 1) << name;
    }
}

TEST_F(ScopeTest, TheControlThatWasTouchedIsHeldUntilWhatComesSoon) {
    auto& button = scene.make<Button>("", "", Size{50, 50});
    button.setTap([&] {
        soon(scene, [&] {
            ++count;
            EXPECT_EQ(Control::inUse(), Ref<Control>(button)) << "what is asked for then holds it, too";
        });
    });
    button.press();
    EXPECT_FALSE(button.takesTouches());
    game.frames(2);
    EXPECT_EQ(count, 1);
    EXPECT_TRUE(button.takesTouches());
}

TEST_F(ScopeTest, ActionsStartedByATouchTakeTheirFirstPoseBeforeThePictureIsDrawn) {
    auto& newcomer = scene.make<Node>();
    const Action fadeIn = tween(1, [](Node& node, float share) { node.setOpacity(255 * share); });
    app().frame([&] { scene.run(newcomer, fadeIn); });
    EXPECT_EQ(newcomer.opacity(), 0);
    game.frames(30);
    EXPECT_NEAR(newcomer.opacity(), 127.5, 1) << "the first pose takes no time";
}

TEST_F(ScopeTest, AnActionThatEndsInItsFirstPoseReportsItsEndOnce) {
    int calls = 0;
    app().frame([&] { scene.run(scene, call([&] { ++calls; }), counts); });
    EXPECT_EQ(count, 0);
    game.frames(3);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(count, 1);
}

TEST_F(ScopeTest, NothingIsKeptOfWhatIsOver) {
    auto held = std::make_shared<int>();
    auto& widget = scene.make<Widget>();
    widget.on("news", [held] {});
    widget.after(100, [held] {});
    widget.run(scene, forever(wait(1)), [held] {});
    widget.remove();
    post("news");
    game.frames(1);
    EXPECT_EQ(held.use_count(), 1);
    EXPECT_EQ(tasks().count(), 0u);
}

}  // namespace

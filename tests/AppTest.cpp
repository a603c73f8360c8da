/*
 * Checks how the main loop spends time: when it draws, how an action begins after an idle wait,
 * and which timers run in the background. The window tests share a fixture that shows one empty
 * scene and calls the app's frame function until a real span has passed. The background test lets
 * `TestGame` pass the time instead.
 */
#include <SDL.h>

#include <chrono>
#include <thread>

#include "engine/App.h"
#include "engine/Clock.h"
#include "engine/Picture.h"
#include "tests/TestGame.h"

namespace {

// Runs the program in a window, in real time. The tests need no display for that.
struct WindowTest : testing::Test {
    WindowTest() {
        EXPECT_TRUE(app().isReady());
        // An empty scene asks for nothing to be drawn by itself. The short run afterwards gets the
        // scene change over before a test notes the number of drawn frames.
        scenes().replaceAll(std::make_unique<Scene>(), 0);
        play(0.05);
    }
    void play(double seconds) {
        using namespace std::chrono;
        const auto end = steady_clock::now() + duration<double>(seconds);
        while (steady_clock::now() < end) app().runFrame();
    }
    TemporaryFolder folder;
    // The context uses the folder, so the folder must be declared first. It is then also destroyed
    // last.
    Context context{LaunchOptions{.dataFolder = folder}};
};

TEST_F(WindowTest, AStillScreenIsNotRedrawnWhileItsTimersRun) {
    int ticks = 0;
    scenes().topScene()->runEvery(0.2, [&] { ++ticks; });
    const int drawn = app().drawnFrameCount();
    play(1.1);
    // 1.1 seconds hold five whole intervals of 0.2. The tolerance of one allows for a busy
    // machine.
    EXPECT_NEAR(ticks, 5, 1);
    EXPECT_EQ(app().drawnFrameCount(), drawn);
}

TEST_F(WindowTest, AnActionStartedAfterALongSleepBeginsAtItsStart) {
    Scene& scene = *scenes().topScene();
    auto& button = scene.addChild(std::make_unique<Button>("", "", scene.size()), {.parentAnchor = Point{0.5f, 0.5f}});
    float first = 0;
    // Keeps the first share that is not 0, because a share of 0 leaves `first` open for the next
    // call.
    const auto note = [&](Node&, float share) { first = first == 0 ? share : first; };
    button.setTapHandler([&] { scene.runAction(button, tween(0.2, note)); }, {.firesOnPress = true});
    // The press must come from another thread, since this one is busy in `play`. It arrives after
    // 0.2 seconds without anything to draw.
    std::thread finger([] {
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
        SDL_Event press{};
        press.type = SDL_MOUSEBUTTONDOWN;
        press.button.button = SDL_BUTTON_LEFT;
        press.button.x = press.button.y = 300;
        SDL_PushEvent(&press);
    });
    play(0.5);
    finger.join();
    EXPECT_GT(first, 0);
    // A share of 0.4 is 0.08 seconds of the tween. If the 0.2 seconds of waiting counted, the
    // first share would be 1.
    EXPECT_LT(first, 0.4);
}

TEST_F(WindowTest, AnimationsAreNotDrawnFasterThanTheDisplayRefreshes) {
    auto& thing = scenes().topScene()->makeChild<ColorLayer>(Size{50, 50}, Color{});
    scenes().topScene()->runAction(thing, moveBy(5, {500, 0}));
    const int drawn = app().drawnFrameCount();
    play(0.5);
    EXPECT_GT(app().drawnFrameCount(), drawn + 5);
    // 80 frames in half a second are 160 per second, which leaves room above common refresh rates.
    // An unlimited loop would draw far more.
    EXPECT_LT(app().drawnFrameCount(), drawn + 80);
}

TEST(App, OnlyRealTimePassesInTheBackground) {
    TestGame game;
    Scene& scene = game.show<Scene>();
    int played = 0, counted = 0;
    std::string heard;
    scene.runEvery(0.1, [&] { ++played; });
    scene.runEvery(0.1, [&] { ++counted; }, {.usesRealTime = true});
    scene.onNotice("app.background", [&] { heard += "off "; });
    scene.onNotice("app.foreground", [&] { heard += "on"; });
    app().handleBackgroundChange(true);
    // The extra hundredth keeps rounding from losing the tenth tick.
    game.seconds(1.01);
    EXPECT_EQ(played, 0);
    EXPECT_EQ(counted, 10);
    app().handleBackgroundChange(false);
    game.seconds(1.01);
    // Ten and not twenty: the game timer does not make up for the time in the background.
    EXPECT_EQ(played, 10);
    EXPECT_EQ(heard, "off on");
}

}  // namespace

#include <SDL.h>

#include <chrono>
#include <thread>

#include "engine/App.h"
#include "engine/Clock.h"
#include "engine/Picture.h"
#include "tests/TestGame.h"

namespace {

// In a window, though on a display that is none: time is the real one.
struct WindowTest : testing::Test {
    WindowTest() {
        EXPECT_TRUE(app().ready());
        stage().replace(std::make_unique<Scene>(), 0);
        play(0.05);
    }
    void play(double seconds) {
        using namespace std::chrono;
        const auto end = steady_clock::now() + duration<double>(seconds);
        while (steady_clock::now() < end) app().frame();
    }
    TemporaryFolder folder;
    Context context{Options{.data = folder}};
};

TEST_F(WindowTest, AStillScreenDrawsNothingButItsTimersKeepTime) {
    int ticks = 0;
    stage().scene()->every(0.2, [&] { ++ticks; });
    const int drawn = app().drawnFrames();
    play(1.1);
    EXPECT_NEAR(ticks, 5, 1);
    EXPECT_EQ(app().drawnFrames(), drawn);
}

TEST_F(WindowTest, WhatATouchStartsAfterALongRestStartsAtItsBeginning) {
    Scene& scene = *stage().scene();
    auto& button = scene.add(std::make_unique<Button>("", "", scene.size()), {.from = Point{0.5f, 0.5f}});
    float first = 0;
    const auto note = [&](Node&, float share) { first = first == 0 ? share : first; };
    button.setTap([&] { scene.run(button, tween(0.2, note)); }, {.onPress = true});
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
    EXPECT_LT(first, 0.4);
}

TEST_F(WindowTest, MovingThingsAreDrawnAtTheDisplaysPaceAndNoFaster) {
    auto& thing = stage().scene()->make<ColorLayer>(Size{50, 50}, Color{});
    stage().scene()->run(thing, moveBy(5, {500, 0}));
    const int drawn = app().drawnFrames();
    play(0.5);
    EXPECT_GT(app().drawnFrames(), drawn + 5);
    EXPECT_LT(app().drawnFrames(), drawn + 80);
}

TEST(App, InTheBackgroundGameTimeStandsStillAndRealTimeGoesOn) {
    TestGame game;
    Scene& scene = game.show<Scene>();
    int played = 0, counted = 0;
    std::string heard;
    scene.every(0.1, [&] { ++played; });
    scene.every(0.1, [&] { ++counted; }, {.real = true});
    scene.on("app.background", [&] { heard += "off "; });
    scene.on("app.foreground", [&] { heard += "on"; });
    app().setBackground(true);
    game.seconds(1.01);
    EXPECT_EQ(played, 0);
    EXPECT_EQ(counted, 10);
    app().setBackground(false);
    game.seconds(1.01);
    EXPECT_EQ(played, 10);
    EXPECT_EQ(heard, "off on");
}

}  // namespace

#pragma once
#include "game/Core/BaseScene.h"
#include "game/Core/Navigator.h"
#include "tests/TestGame.h"

// A game of empty screens: nothing but what holds them together.
struct PlainGame : TestGame {
    PlainGame() {
        for (const ScreenId state : all()) navigator().add(state, {.build = screen});
    }

    // Empties all screens but the one that a test is about, which then holds whatever the others are. They are locked
    // as they were, and ask for nothing.
    static void allBut(ScreenId real) {
        for (const ScreenId state : all())
            if (state != real)
                navigator().add(
                    state, {.sufficientFeatures = navigator().screenEntry(state).sufficientFeatures, .build = screen});
    }

    static std::unique_ptr<Scene> screen(const Json& = {}, const std::vector<Json>& = {}) {
        return std::make_unique<BaseScene>(BaseScene::FrameOptions());
    }

private:
    static std::vector<ScreenId> all() {
        std::vector<ScreenId> states;
        for (int state = int(ScreenId::HomeScreen); state <= int(ScreenId::PetCollectionScreen); ++state)
            states.push_back(ScreenId(state));
        return states;
    }
};

#pragma once
#include "game/Core/BaseScene.h"
#include "game/Core/Navigator.h"
#include "tests/TestGame.h"

// A game in which all screens are empty.
struct PlainGame : TestGame {
    PlainGame() {
        for (const ScreenId state : all()) navigator().add(state, {.build = screen});
    }

    // Replaces all screens except `real` by empty ones that send no requests. They need the same features as before, so
    // locked screens stay locked.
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

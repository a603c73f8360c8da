#pragma once
#include "game/Core/BaseScene.h"
#include "game/Core/Navigator.h"
#include "tests/TestGame.h"

// A game of empty screens: nothing but what holds them together.
struct PlainGame : TestGame {
    PlainGame() {
        for (int state = int(GAME_STATE::STATE_MAIN_MENU); state <= int(GAME_STATE::STATE_HANDBOOK_PET); ++state)
            navigator().add(GAME_STATE(state), {.build = screen});
    }

    static std::unique_ptr<Scene> screen(const Value& = {}, const std::vector<Value>& = {}) {
        return std::make_unique<BaseScene>(BaseScene::Frame());
    }
};

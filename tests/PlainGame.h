#pragma once
#include "game/Core/BaseScene.h"
#include "game/Core/Navigator.h"
#include "tests/TestGame.h"

// A game of empty screens: nothing but what holds them together.
struct PlainGame : TestGame {
    PlainGame() {
        for (const GAME_STATE state : all()) navigator().add(state, {.build = screen});
    }

    // Empties all screens but the one that a test is about, which then holds whatever the others are. They are locked
    // as they were, and ask for nothing.
    static void allBut(GAME_STATE real) {
        for (const GAME_STATE state : all())
            if (state != real) navigator().add(state, {.rules = navigator().entry(state).rules, .build = screen});
    }

    static std::unique_ptr<Scene> screen(const Value& = {}, const std::vector<Value>& = {}) {
        return std::make_unique<BaseScene>(BaseScene::Frame());
    }

private:
    static std::vector<GAME_STATE> all() {
        std::vector<GAME_STATE> states;
        for (int state = int(GAME_STATE::STATE_MAIN_MENU); state <= int(GAME_STATE::STATE_HANDBOOK_PET); ++state)
            states.push_back(GAME_STATE(state));
        return states;
    }
};

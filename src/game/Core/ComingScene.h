#pragma once
#include "data/Constants.h"
#include "game/Core/BaseScene.h"

// Stands where a screen is still to be built.
class ComingScene : public BaseScene {
public:
    explicit ComingScene(GAME_STATE state);
};

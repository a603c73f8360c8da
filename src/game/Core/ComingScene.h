#pragma once
#include "data/Destination.h"
#include "game/Core/BaseScene.h"

class Navigator;

// Stands where a screen is still to be built.
class ComingScene : public BaseScene {
public:
    explicit ComingScene(GAME_STATE state);
};

// What is asked and locked already before those screens are there. A feature that brings its own entry replaces it.
void addComingScreens(Navigator& navigator);

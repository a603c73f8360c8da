#pragma once
#include "start/PregameScene.h"

// The gate to the game: a landscape by day or by night, the title above it and its music. The version check and the
// login stand before it.
class TitleScene : public PregameScene {
public:
    explicit TitleScene(const std::string& layoutName);

protected:
    void onEnter() override;
};

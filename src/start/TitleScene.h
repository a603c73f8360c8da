#pragma once
#include "start/OuterScene.h"

// The gate to the game: a landscape by day or by night, the title above it and its music. The version check and the
// login stand before it.
class TitleScene : public OuterScene {
public:
    explicit TitleScene(const std::string& layout);

protected:
    void onEnter() override;
};

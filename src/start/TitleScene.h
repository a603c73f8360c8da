#pragma once
#include "engine/Stage.h"
#include "ui/Screen.h"

// The gate to the game: a landscape by day or by night, the title above it and its music. The version check and the
// login stand before it.
class TitleScene : public Scene, public Screen {
public:
    explicit TitleScene(const std::string& layout);
    bool key(Key key) override;

protected:
    void onEnter() override;
};

#pragma once
#include "start/PregameScene.h"

// Base class of the login and the choice of a server: the title before a landscape, by day or by night, with music.
class BaseTitleScene : public PregameScene {
public:
    explicit BaseTitleScene(const std::string& layoutName);

protected:
    void onEnterActiveScene() override;
};

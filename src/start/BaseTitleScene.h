#pragma once
#include "start/PregameScene.h"

// Base class of the version check and the login: the title in front of a landscape, by day or by night, with music.
class BaseTitleScene : public PregameScene {
public:
    explicit BaseTitleScene(const std::string& layoutName);

protected:
    void onEnterActiveScene() override;
};

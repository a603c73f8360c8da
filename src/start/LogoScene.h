#pragma once
#include "engine/Stage.h"

// The first thing that anybody sees, until the phone is ready and the music can begin.
class LogoScene : public Scene {
public:
    LogoScene();

private:
    void goOn();

    Running waiting_;
};

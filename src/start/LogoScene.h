#pragma once
#include "engine/SceneManager.h"

// The first thing that anybody sees, until the phone is ready and the music can begin.
class LogoScene : public Scene {
public:
    LogoScene();

private:
    void continueWhenReady();

    TaskHandle readyCheck_;
};

#pragma once
#include "engine/SceneManager.h"

// Shows the logo while the phone gets ready and the music is loaded.
class LogoScene : public Scene {
public:
    LogoScene();

private:
    void continueIfPlatformReady();

    TaskHandle readyCheckTimer_;
};

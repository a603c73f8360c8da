#pragma once
#include "engine/SceneManager.h"
#include "ui/Screen.h"

// A screen before the game. It fits the window, and the back key leads out.
class PregameScene : public Scene, public Screen {
public:
    PregameScene();
    bool handleKey(KeyPtr key) override;

protected:
    virtual std::unique_ptr<Scene> makeReplacement()
        const = 0;  // takes its place when the window has got another shape

private:
    void fitWindowLater();
    void rebuildForWindowSize();

    TaskHandle fitTimer_;
};

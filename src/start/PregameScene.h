#pragma once
#include "engine/SceneManager.h"
#include "ui/UiController.h"

// Base class of the screens before the game. The back key ends the program there.
class PregameScene : public Scene, public UiController {
public:
    PregameScene();
    bool handleKey(Key key) override;

protected:
    // Makes the scene anew for another window size. It replaces this scene.
    virtual std::unique_ptr<Scene> makeReplacement() const = 0;

private:
    void scheduleRebuild();
    void rebuildForWindowSize();

    TaskHandle rebuildTimer_;
};

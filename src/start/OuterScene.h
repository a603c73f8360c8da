#pragma once
#include "engine/Stage.h"
#include "ui/Screen.h"

// A screen before the game. It fits the window, and the back key leads out.
class OuterScene : public Scene, public Screen {
public:
    OuterScene();
    bool key(Key key) override;

protected:
    virtual std::unique_ptr<Scene> anew() const = 0;  // takes its place when the window has got another shape

private:
    void fitLater();
    void fitWindow();

    Running fitting_;
};

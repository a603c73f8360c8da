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
    virtual std::unique_ptr<Scene> anew() const = 0;  // takes its place when the window has got another shape

private:
    void fitLater();
    void fitWindow();

    Running fitting_;
};

#pragma once
#include "game/Core/BaseScene.h"

class Navigator;

// The base of all screens of the guild. Its bar leads to members, chat, news, welfare and, for members with a post,
// management. The back button leads to the guild's home, and from there to the home screen.
class BaseGuildScene : public BaseScene {
public:
    // An empty `bottomLayout` means no bar.
    explicit BaseGuildScene(FrameOptions frame);

protected:
    void goBack() override;

private:
    void refreshBarButtons();
};

void registerGuild(Navigator& navigator);

#pragma once
#include "game/Core/BaseScene.h"

class Navigator;

// The frame of all screens inside the guild. Its bar leads to members, chat, news and welfare, and whoever has a post
// to the guild's affairs; the way back leads to the guild, and from there home.
class GuildScene : public BaseScene {
public:
    explicit GuildScene(FrameOptions frame);  // an empty `bottom`: none

protected:
    void goBack() override;

private:
    void showBar();
};

void registerGuild(Navigator& navigator);

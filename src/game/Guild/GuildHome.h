#pragma once
#include "game/Guild/GuildScene.h"
#include "game/Player/Guild.h"

// The guild's home: how it stands, what its leader has to say, and the ways to its buildings.
class GuildHome : public GuildScene {
public:
    explicit GuildHome(GUILD_BUILD_TYPE first);  // goes there at once; none: {}

protected:
    void onEnter() override;

private:
    void enter(GUILD_BUILD_TYPE building);
    void refresh();
    void showTakeover();
    void offerToLead();
};

#pragma once
#include "game/Guild/GuildScene.h"
#include "game/Player/Guild.h"

// The guild's home: how it stands, what its leader has to say, and the ways to its buildings.
class GuildHomeScene : public GuildScene {
public:
    explicit GuildHomeScene(GuildBuilding firstBuilding);  // goes there at once; none: {}

protected:
    void onEnter() override;

private:
    void enterBuilding(GuildBuilding building);
    void refresh();
    void showLeaderChange();
    void confirmLeadershipOffer();
};

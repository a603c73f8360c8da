#pragma once
#include <optional>

#include "game/Guild/BaseGuildScene.h"
#include "game/Player/Guild.h"

// Shows the guild's values, the leaders' message to the members, and the buildings.
class GuildHomeScene : public BaseGuildScene {
public:
    explicit GuildHomeScene(std::optional<GuildBuilding> buildingToEnter);

protected:
    void onEnterActiveScene() override;

private:
    void enterBuilding(GuildBuilding building);
    void refresh();
    void refreshLeaderTakeover();
    void confirmOwnLeaderCandidacy();
};

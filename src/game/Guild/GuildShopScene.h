#pragma once
#include "game/Guild/GuildScene.h"

// The guild's shop, where members spend their contribution: treasures that are replaced every few hours, and goods that
// the shop's level opens.
class GuildShopScene : public GuildScene {
public:
    GuildShopScene(int page, const Json& reply);

private:
    void refetchTreasures();
    void scheduleTreasureChange(const Json& seconds);

    PageContainer* pageContainer_ = nullptr;
};

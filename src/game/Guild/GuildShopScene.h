#pragma once
#include "game/Guild/GuildScene.h"

// Sells treasures and goods for contribution. Treasures are replaced every few hours; goods depend on the shop's level.
class GuildShopScene : public GuildScene {
public:
    GuildShopScene(int page, const Json& reply);

private:
    void refetchTreasures();
    void startTreasureCountdown(const Json& seconds);

    PageContainer* pageContainer_ = nullptr;
};

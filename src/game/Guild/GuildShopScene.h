#pragma once
#include "game/Guild/GuildScene.h"

// Sells treasures and goods for contribution. Treasures are replaced every few hours; goods depend on the shop's level.
class GuildShopScene : public GuildScene {
public:
    GuildShopScene(int initialShopPage, const Json& reply);

private:
    void refetchShownPage();
    void startTreasureCountdown(const Json& secondsUntilReplacement);

    PageContainer* pageContainer_ = nullptr;
};

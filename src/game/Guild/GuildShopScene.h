#pragma once
#include "game/Guild/BaseGuildScene.h"

// Sells treasures and goods for contribution. Treasures are replaced every few hours; goods depend on the shop's level.
class GuildShopScene : public BaseGuildScene {
public:
    GuildShopScene(int initialShopPage, const Json& reply);

private:
    void refetchShownPage();
    void startTreasureCountdown(const Json& secondsUntilReplacement);

    PageArea* pageArea_ = nullptr;
};

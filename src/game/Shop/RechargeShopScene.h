#pragma once
#include "game/Core/BaseScene.h"

class Navigator;

// A shop whose offers become available when the player has recharged a certain amount.
class RechargeShopScene : public BaseScene {
public:
    explicit RechargeShopScene(const Json& offersReply = {});
    std::unique_ptr<BaseScene> makeResizedCopy() const override { return std::make_unique<RechargeShopScene>(); }
};

void registerRechargeShop(Navigator& navigator);

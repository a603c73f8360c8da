#pragma once
#include "game/Core/BaseScene.h"

class Navigator;

// Packs of things for those who have recharged: each opens at a sum of its own.
class RechargeShopScene : public BaseScene {
public:
    explicit RechargeShopScene(const Json& known = {});
    std::unique_ptr<BaseScene> makeResizedCopy() const override { return std::make_unique<RechargeShopScene>(); }
};

void registerRechargeShop(Navigator& navigator);

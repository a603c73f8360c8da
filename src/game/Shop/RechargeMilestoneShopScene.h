#pragma once
#include "game/Core/BaseScene.h"

class Navigator;

// A shop whose offers become available when the player has recharged a certain amount.
class RechargeMilestoneShopScene : public BaseScene {
public:
    explicit RechargeMilestoneShopScene(const Json& offersReply = {});
    std::unique_ptr<BaseScene> makeResizedCopy() const override {
        return std::make_unique<RechargeMilestoneShopScene>();
    }
};

void registerRechargeMilestoneShop(Navigator& navigator);

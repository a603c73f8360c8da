#pragma once
#include "game/GuildBattle/BaseCityBattleScene.h"

// Shows the beast that guards the city. The guild that kills it gets the city. Each gate with a defender left protects
// the beast.
class BeastScene : public BaseCityBattleScene {
public:
    BeastScene();
    std::unique_ptr<BaseScene> makeResizedCopy() const override { return std::make_unique<BeastScene>(); }

protected:
    void refresh() override;

private:
    void openGateBonusPopup(int gateNumber);
};

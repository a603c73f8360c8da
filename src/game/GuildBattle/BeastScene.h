#pragma once
#include "game/GuildBattle/CityBattleScene.h"

// The beast in the middle of the city. Whose guild kills it has the city; as long as somebody stands on a gate, that
// protects it.
class BeastScene : public CityBattleScene {
public:
    BeastScene();
    std::unique_ptr<BaseScene> makeResizedCopy() const override { return std::make_unique<BeastScene>(); }

protected:
    void refresh() override;

private:
    void showGateProtection(int gateNumber);
};

#pragma once
#include "game/GuildBattle/BaseCityBattleScene.h"

class Navigator;

// Shows the map of the city with its owner, the phase of the battle, the gates and the beast.
class CityScene : public BaseCityBattleScene {
public:
    CityScene();

protected:
    void refresh() override;
    void goBack() override;

private:
    void refreshOwnSideSummary();
    void refreshGate(int gateNumber);

    std::array<Ui, GuildBattle::gateCount + 1> gateUiByNumber_;
};

void registerGuildBattle(Navigator& navigator);

#pragma once
#include "game/GuildBattle/CityBattleScene.h"

class Navigator;

// The city from above: who holds it, how long each phase still lasts, and how gates and beast fare.
class CityScene : public CityBattleScene {
public:
    CityScene();

protected:
    void refresh() override;
    void goBack() override;

private:
    void showOwnGuild();
    void showGate(int gateNumber);

    std::array<Ui, GuildBattle::gateCount + 1> gateViews_;
};

void registerGuildBattle(Navigator& navigator);

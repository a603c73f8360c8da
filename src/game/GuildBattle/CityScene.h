#pragma once
#include "game/GuildBattle/CityScreen.h"

class Navigator;

// The city from above: who holds it, how long each phase still lasts, and how gates and beast fare.
class CityScene : public CityScreen {
public:
    CityScene();

protected:
    void refresh() override;
    void back() override;

private:
    void showOwnSide();
    void showGate(int gate);

    std::array<Ui, GuildBattle::gates + 1> gates_;
};

void addGuildBattle(Navigator& navigator);

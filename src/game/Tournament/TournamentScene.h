#pragma once
#include "game/Core/BaseScene.h"

// Has a page each for opponents, revenge, the shop and the ranking.
class TournamentScene : public BaseScene {
public:
    enum Page { Opponents = 1, Enemies, Shop, Ranking };

    explicit TournamentScene(int pageNumber);

protected:
    void goBack() override;
};

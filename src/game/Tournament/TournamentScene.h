#pragma once
#include "game/Core/BaseScene.h"

// The martial contest, a page each for opponents, those who have beaten the player, the shop and the ranks.
class TournamentScene : public BaseScene {
public:
    enum Page { Opponents = 1, Enemies, Shop, Ranking };

    explicit TournamentScene(int page);

protected:
    void goBack() override;
};

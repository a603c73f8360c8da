#pragma once
#include "data/Owned.h"
#include "game/Owned/OwnedScene.h"

class Navigator;

// The player's heroes, and the souls from which new ones are made.
class HeroesScene : public OwnedScene {
public:
    explicit HeroesScene(int page);  // from 0

private:
    OwnedPage heroes();
    void strengthen(const Owned& hero);
    void advance(const Owned& hero);
};

void addHeroScreens(Navigator& navigator);  // opened with the number of a page, from 1

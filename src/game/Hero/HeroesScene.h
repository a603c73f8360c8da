#pragma once
#include "data/OwnedItem.h"
#include "game/Owned/OwnedScene.h"

class Navigator;

// The player's heroes, and the souls from which new ones are made.
class HeroesScene : public OwnedScene {
public:
    explicit HeroesScene(int pageIndex);  // from 0

private:
    OwnedPage heroPage();
    void openFeeding(const OwnedItem& hero);
    void openAdvancement(const OwnedItem& hero);
};

void registerHeroScreens(Navigator& navigator);  // opened with the number of a page, from 1

#pragma once
#include "data/OwnedItem.h"
#include "game/Owned/OwnedScene.h"

class Navigator;

// Lists the player's heroes and, on a second page, the souls from which heroes are made.
class HeroesScene : public OwnedScene {
public:
    explicit HeroesScene(int pageIndex);

private:
    OwnedPage makeHeroPage();
    void checkThenOpenFeeding(const OwnedItem& hero);
    void checkThenOpenAdvancement(const OwnedItem& hero);
};

// The screen's argument is the number of a page, 1 or 2.
void registerHeroesScreen(Navigator& navigator);

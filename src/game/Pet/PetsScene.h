#pragma once
#include "data/OwnedItem.h"
#include "game/Owned/OwnedScene.h"

class Navigator;

// Shows the player's pets and the fragments from which others are combined.
class PetsScene : public OwnedScene {
public:
    explicit PetsScene(int pageIndex);

private:
    OwnedPage makePetPage();
};

// Links to the screen number the pages from 1.
void registerPetsScreen(Navigator& navigator);

#pragma once
#include "data/Owned.h"
#include "game/Owned/OwnedScene.h"

class Navigator;

// The player's pets, and the souls from which new ones are called.
class PetsScene : public OwnedScene {
public:
    explicit PetsScene(int page);  // from 0

private:
    OwnedPage pets();
};

void addPetScreens(Navigator& navigator);  // opened with the number of a page, from 1

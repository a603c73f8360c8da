#pragma once
#include "data/OwnedItem.h"
#include "game/Owned/OwnedScene.h"

class Navigator;

// The player's pets, and the souls from which new ones are called.
class PetsScene : public OwnedScene {
public:
    explicit PetsScene(int pageIndex);  // from 0

private:
    OwnedPage petPage();
};

void registerPetScreens(Navigator& navigator);  // opened with the number of a page, from 1

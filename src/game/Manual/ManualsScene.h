#pragma once
#include "data/ItemOrder.h"
#include "game/Owned/OwnedScene.h"

class Navigator;

// Shows the player's manuals and the fragments from which others are combined.
class ManualsScene : public OwnedScene {
public:
    explicit ManualsScene(int pageIndex);

private:
    OwnedPage makeManualPage();

    StableOrder order_;
};

// Links to the screen number the pages from 1.
void registerManualsScreen(Navigator& navigator);

#pragma once
#include "data/ItemOrder.h"
#include "game/Owned/OwnedScene.h"

class Navigator;

// The player's manuals, and the pages that others are put together from.
class ManualsScene : public OwnedScene {
public:
    explicit ManualsScene(int pageIndex);  // from 0

private:
    OwnedPage manualPage();

    StableOrder order_;
};

void registerManualScreens(Navigator& navigator);  // opened with the number of a page, from 1

#pragma once
#include "data/Rank.h"
#include "game/Owned/OwnedScene.h"

class Navigator;

// The player's manuals, and the pages that others are put together from.
class ManualsScene : public OwnedScene {
public:
    explicit ManualsScene(int page);  // from 0

private:
    OwnedPage manuals();

    SteadyOrder order_;
};

void addManualScreens(Navigator& navigator);  // opened with the number of a page, from 1

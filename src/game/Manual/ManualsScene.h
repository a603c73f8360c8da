#pragma once
#include "data/Owned.h"
#include "game/Owned/OwnedScene.h"

class Navigator;

// The player's manuals, and the pages that others are put together from.
class ManualsScene : public OwnedScene {
public:
    explicit ManualsScene(int page);  // from 0

private:
    OwnedPage manuals();
    std::vector<Owned> inOrder();

    std::vector<ObjectId> order_;  // since the page was opened: who studies one finds it where it was
};

void addManualScreens(Navigator& navigator);  // opened with the number of a page, from 1

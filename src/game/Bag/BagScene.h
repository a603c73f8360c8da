#pragma once
#include "data/BagItem.h"
#include "game/Owned/OwnedScene.h"

class Navigator;

// What the player carries, on three pages. From here things are used, opened, sold and looked at.
class BagScene : public OwnedScene {
public:
    explicit BagScene(int pageIndex);  // from 0

private:
    OwnedPage itemPage(ItemKind kind);
    OwnedPage bookPage();
    void useOrOpen(const BagItem& item);
    void chooseGiftContent(const BagItem& item);
    void useOrOpen(const BagItem& item, int count, const std::string& newName = "");
};

void registerBagScreens(Navigator& navigator);  // opened with the number of a page, from 1

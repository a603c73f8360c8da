#pragma once
#include "data/Item.h"
#include "game/Owned/OwnedScene.h"

class Navigator;

// What the player carries, on three pages. From here things are used, opened, sold and looked at.
class BagScene : public OwnedScene {
public:
    explicit BagScene(int page);  // from 0

private:
    OwnedPage things(ITEM_TYPE kind);
    OwnedPage books();
    void use(const Item& item);
    void chooseFrom(const Item& item);
    void use(const Item& item, int count, const std::string& name = "");
};

void addBagScreens(Navigator& navigator);  // opened with the number of a page, from 1

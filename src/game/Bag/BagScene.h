#pragma once
#include "data/Owned.h"
#include "game/Bag/Bag.h"
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

class Navigator;

// What the player carries, on three pages. From here things are used, opened, sold and looked at.
class BagScene : public BaseScene {
public:
    explicit BagScene(int page);  // from 0

private:
    void onEnter() override { renew(); }  // other screens may have been over it
    void show(int page);
    void refresh();
    void renew();  // the same, after whatever is outdated has been asked for
    void use(const Item& item);
    void use(const Item& item, int count, const std::string& name = "");

    BAG_TYPE page_;
    RowList<Item> items_;
    RowList<Owned> books_;
};

void addBagScreens(Navigator& navigator);  // opened with the number of a page, from 1

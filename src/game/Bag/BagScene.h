#pragma once
#include "data/BagItem.h"
#include "game/Owned/OwnedScene.h"

class Navigator;

// The player's bag, with a page each for props, books and gift packs. Items can be used, opened, sold and viewed here.
class BagScene : public OwnedScene {
public:
    explicit BagScene(int pageIndex);

private:
    OwnedPage makeItemPage(ItemKind kind);
    OwnedPage makeBookPage();
    void useOrAskFirst(const BagItem& item);
    void chooseContentThenUse(const BagItem& item);
    // `newNameOrContentId` is the new name of the player or the id of the chosen content, if the item needs one.
    void sendUseItem(const BagItem& item, int count, const std::string& newNameOrContentId = "");
};

// The screen's argument is the number of a page, from 1.
void registerBagScreen(Navigator& navigator);

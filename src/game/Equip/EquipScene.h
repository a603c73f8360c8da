#pragma once
#include "data/OwnedItem.h"
#include "game/Owned/OwnedScene.h"

class Navigator;

// Lists the player's equipment, costumes, and equipment fragments on three pages.
class EquipScene : public OwnedScene {
public:
    explicit EquipScene(int pageIndex);

private:
    OwnedPage makeEquipmentPage();
    OwnedPage makeCostumePage();
    void openEquipmentInfo(const OwnedItem& piece);
};

// The screen's argument is the number of a page, from 1 to 3.
void registerEquipmentScreen(Navigator& navigator);

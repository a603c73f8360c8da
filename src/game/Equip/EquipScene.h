#pragma once
#include "data/OwnedItem.h"
#include "game/Owned/OwnedScene.h"

class Navigator;

// The player's equipment, his costumes, and the fragments that both are made of.
class EquipScene : public OwnedScene {
public:
    explicit EquipScene(int pageIndex);  // from 0

private:
    OwnedPage piecePage();
    OwnedPage costumePage();
    void showDetails(const OwnedItem& piece);
};

void registerEquipmentScreens(Navigator& navigator);  // opened with the number of a page, from 1

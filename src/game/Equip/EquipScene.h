#pragma once
#include "data/Owned.h"
#include "game/Owned/OwnedScene.h"

class Navigator;

// The player's equipment, his costumes, and the fragments that both are made of.
class EquipScene : public OwnedScene {
public:
    explicit EquipScene(int page);  // from 0

private:
    OwnedPage pieces();
    OwnedPage costumes();
    void look(const Owned& piece);
};

void addEquipmentScreens(Navigator& navigator);  // opened with the number of a page, from 1

#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"

class Navigator;

// Has a page each for recruiting, items and VIP packs.
class ShopScene : public BaseScene {
public:
    ShopScene(int pageNumber, const List<Json>& replies);
};

void registerShopScreen(Navigator& navigator);

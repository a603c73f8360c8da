#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"

class Navigator;

// Recruiting, goods, and the packs of VIP levels, a page each.
class ShopScene : public BaseScene {
public:
    ShopScene(int page, const List<Json>& replies);
};

void registerShopScreen(Navigator& navigator);

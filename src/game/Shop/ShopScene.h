#pragma once
#include "game/Core/BaseScene.h"

class Navigator;

// Recruiting, goods, and the packs of VIP levels, a page each.
class ShopScene : public BaseScene {
public:
    explicit ShopScene(int page);
};

void addShop(Navigator& navigator);

#pragma once
#include "game/Core/BaseScene.h"

class Navigator;

// Packs of things for those who have recharged: each opens at a sum of its own.
class HighShop : public BaseScene {
public:
    HighShop();
};

void addHighShop(Navigator& navigator);

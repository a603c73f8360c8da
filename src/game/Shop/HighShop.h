#pragma once
#include "game/Core/BaseScene.h"

class Navigator;

// Packs of things for those who have recharged: each opens at a sum of its own.
class HighShop : public BaseScene {
public:
    explicit HighShop(const Value& known = {});
    std::unique_ptr<BaseScene> again() const override { return std::make_unique<HighShop>(); }
};

void addHighShop(Navigator& navigator);

#pragma once
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

// What the favour of all heroes together brings, and how far it is to the rest.
class FavourFeats : public BaseScene {
public:
    explicit FavourFeats(int total);
    std::unique_ptr<BaseScene> again() const override { return std::make_unique<FavourFeats>(total_); }

private:
    const int total_;
    RowList<Value> list_;
};

#pragma once
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

// What the favour of all heroes together brings, and how far it is to the rest.
class FavourAchievementsScene : public BaseScene {
public:
    explicit FavourAchievementsScene(int totalLevels);
    std::unique_ptr<BaseScene> makeResizedCopy() const override {
        return std::make_unique<FavourAchievementsScene>(totalLevels_);
    }

private:
    const int totalLevels_;
    RowList<Json> list_;
};

#pragma once
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

// Lists the achievements for the total of all favour levels.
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

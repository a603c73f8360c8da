#pragma once
#include <set>

#include "data/OwnedItem.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

// The player feeds spirits to another one, up to its highest level. The effect of the chosen spirits is shown before
// they are fed.
class SpiritFeedingScene : public BaseScene {
public:
    explicit SpiritFeedingScene(InstanceId spiritInstanceId);
    std::unique_ptr<BaseScene> makeResizedCopy() const override;

private:
    void onEnterActiveScene() override;
    void refetch() override;
    void refresh();
    void refreshSpiritAndFoods();
    long long chosenExperience() const;

    void toggleFood(const OwnedItem& food);
    void chooseFoodForMaxLevel(const std::set<int>& stars);
    void confirmFeedingSpirits();
    void playFeeding(const List<InstanceId>& eatenSpirits);

    const InstanceId spiritInstanceId_;
    OwnedItem spirit_;
    List<InstanceId> chosenFoods_;
    RowList<OwnedItem> foodCandidates_;
};

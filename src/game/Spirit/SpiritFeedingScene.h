#pragma once
#include <set>

#include "data/OwnedItem.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

// A spirit is fed with others, as many as it can digest. Each choice shows at once what it would bring.
class SpiritFeedingScene : public BaseScene {
public:
    explicit SpiritFeedingScene(InstanceId spiritId);
    std::unique_ptr<BaseScene> makeResizedCopy() const override;

private:
    void onEnter() override;
    void refetch() override;
    void refresh();
    void showFoods();
    long long chosenExperience() const;  // from what is chosen

    void toggleFood(const OwnedItem& food);  // or leave it again
    void chooseByStars(const std::set<int>& stars);
    void feedSpirits();
    void playFeeding(const List<InstanceId>& eatenSpirits);

    const InstanceId instanceId_;
    OwnedItem spirit_;
    List<InstanceId> chosenFoods_;  // by object
    RowList<OwnedItem> foods_;
};

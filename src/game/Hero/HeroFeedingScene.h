#pragma once
#include "data/OwnedItem.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "ui/LevelBar.h"

// Gives a hero experience by feeding up to five other heroes, or hero essence. Each choice shows a preview of the
// result.
class HeroFeedingScene : public BaseScene {
public:
    explicit HeroFeedingScene(InstanceId heroInstanceId);
    std::unique_ptr<BaseScene> makeResizedCopy() const override;

private:
    // Heroes are fed with other heroes on the first page, and with hero essence on the second.
    enum PageIndex { FoodPage, EssencePage };

    void showPage(int pageIndex);
    void refetchPreview();

    void openFoodPicker();
    void chooseFoodAutomatically();
    void setFoodsAndRefetchPreview(List<InstanceId> foods);
    void fetchFoodPreview();
    void showFoodPreview(const Json& hero);
    void showChosenFoodIcons();
    void confirmFeedingHeroes();

    void fetchEssencePreview();
    void showEssencePreview(const Json& previewRecord);
    void feedEssence(int maxLevelCount);

    void playFeeding(const LevelProgress& newProgress, const Json& newBaseValues, Handler then);

    const InstanceId heroInstanceId_;
    int pageIndex_ = FoodPage;
    // The chosen heroes in the order in which they were picked.
    List<InstanceId> chosenFoods_;
    Json foodPreviewRecord_, essencePreviewRecord_;
    Scope growthAnimations_{this}, previewRequests_{this};
};

void openHeroFeedingScene(const Node& opener, const InstanceId& heroInstanceId);

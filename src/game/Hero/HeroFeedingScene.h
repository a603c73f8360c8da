#pragma once
#include "data/OwnedItem.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "ui/LevelBar.h"

// Gives a hero experience by feeding up to five other heroes, or souls. Each choice shows a preview of the result.
class HeroFeedingScene : public BaseScene {
public:
    explicit HeroFeedingScene(InstanceId heroInstanceId);
    std::unique_ptr<BaseScene> makeResizedCopy() const override;

private:
    void showPage(int pageIndex);
    void refetchPreview();

    void openFoodPicker();
    void chooseFoodAutomatically();
    void setFoodsAndRefetchPreview(List<InstanceId> foods);
    void fetchFoodPreview();
    void showFoodPreview(const Json& hero);
    void showFoods();
    void feedChosenHeroes();

    void fetchSoulPreview();
    void showSoulPreview(const Json& hero);
    void feedSouls(int levelCount);

    void playLevelUp(const LevelProgress& progress, const Json& base, Handler then);

    const InstanceId heroInstanceId_;
    // 0 is the page for heroes, 1 the page for souls.
    int pageIndex_ = 0;
    // The chosen heroes in the order in which they were picked.
    List<InstanceId> chosenFoods_;
    Json foodPreview_, soulPreview_;
    Scope growthAnimations_{this}, previewRequests_{this};
};

void openHeroFeeding(const Node& opener, const InstanceId& heroInstanceId);

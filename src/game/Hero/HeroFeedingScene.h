#pragma once
#include "data/OwnedItem.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "ui/LevelBar.h"

// A hero gains experience: up to five others are fed to him, or souls are. Each choice shows at once what it would
// bring.
class HeroFeedingScene : public BaseScene {
public:
    explicit HeroFeedingScene(InstanceId hero);  // by object
    std::unique_ptr<BaseScene> makeResizedCopy() const override;

private:
    void showPage(int pageIndex);
    void refetchHero();

    // Others
    void openFoodPicker();
    void showHeroes();
    void chooseFoodAutomatically();
    void setFoods(List<InstanceId> foods);
    void fetchPreview();
    void showPreview(const Json& hero);
    void showFoods();
    void feedHeroes();

    // Souls
    void fetchSouls();
    void showSouls(const Json& hero);
    void feedSouls(int stepCount);

    void playLevelUp(const LevelProgress& now, const Json& base, Handler then);

    const InstanceId hero_;
    int pageIndex_ = 0;               // 0: others, 1: souls
    List<InstanceId> foods_;          // by object, in the order in which they were picked
    Json foodPreview_, soulPreview_;  // the last answers, about the hero as he is and as he would be
    Scope growthAnimations_{this}, previewRequests_{this};  // what comes next, and what it would take
};

void openHeroFeeding(const Node& below,
                     const InstanceId& hero);  // over the screen that asked, which then shows him as he is

#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "game/Roaming/JourneyLog.h"
#include "ui/RowList.h"

class Navigator;

// The provinces, and who travels where. To one that is free a hero can be sent; of the others the player reads what has
// happened so far, and takes what was found once the hero is back.
class RoamingScene : public BaseScene {
public:
    explicit RoamingScene(int province = 0);

private:
    void openProvinceList();
    void openTravelView();
    void openPlanView();
    void onEnter() override;
    void goBack() override;
    Json location() const override { return shownProvince_; }
    void goToLocation(const Json& province) override;
    Journey* shownJourney() const;  // the one that is looked at; nothing, where there are no provinces
    void showProvince(const Journey& journey);
    void refresh();
    void showPlanView();
    void showTravelView();
    void showFindsPreview(int difficulty);
    void updateEachSecond();

    void chooseHero();
    void departOrCollect();
    void sendHero();
    void collectFinds();
    void refetchJourneys(const Handler& then = {});  // after a lost answer

    RowList<Journey> provinces_;
    RowList<JourneyLogLine> log_;
    RowList<FindsPreview> findsPreviews_;
    Tabs lengthTabs_, difficultyTabs_, previewTabs_;
    int shownProvince_ = 0, previewedDifficulty_ = Journey::Normal;
    List<std::pair<Journey::State, int>> shownStates_;  // how each journey stands on the screen
    std::size_t dotCount_ = 0;                          // behind "on the road"
};

void registerRoaming(Navigator& navigator);

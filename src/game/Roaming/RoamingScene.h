#pragma once
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "game/Roaming/JourneyLog.h"
#include "ui/RowList.h"

class Navigator;

// Lists the provinces and the heroes who travel there. The player can send a hero to a free province. For the others,
// the scene shows the events so far, and the finds can be collected when the journey is finished.
class RoamingScene : public BaseScene {
public:
    explicit RoamingScene(int provinceIdOrZeroForFirst = 0);

private:
    void setUpProvinceList();
    void setUpTravelView();
    void setUpPlanView();
    void onEnterActiveScene() override;
    void goBack() override;
    Json locationInScreen() const override { return shownProvinceId_; }
    void goToLocationInScreen(const Json& provinceId) override;
    // Returns null if there are no provinces.
    Journey* shownJourneyOrPlan() const;
    void checkThenShowProvince(const Journey& journey);
    void refresh();
    void refreshPlanView();
    void refreshTravelView();
    void showPossibleFinds(int difficulty);
    void updateEachSecond();

    void openTravellerChoice();
    void departOrCollect();
    void checkThenDepart();
    void collectFinds();
    void refetchJourneys(const Handler& onEnded = {});

    RowList<Journey> provinces_;
    RowList<JourneyLogLine> log_;
    RowList<PossibleFinds> possibleFindsList_;
    Tabs lengthTabs_, difficultyTabs_, previewDifficultyTabs_;
    int shownProvinceId_ = 0, previewedDifficulty_ = Journey::Normal;
    // These are the state and the number of past events that each journey had at the last refresh.
    List<std::pair<Journey::State, int>> shownStatesAndEventCounts_;
    // The dots after the last log line show that the journey continues.
    std::size_t dotCount_ = 0;
};

void registerRoaming(Navigator& navigator);

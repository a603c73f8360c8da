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
    void openProvinces();
    void openTravels();
    void openPlans();
    void onEnter() override;
    void back() override;
    Value spot() const override { return province_; }
    void goTo(const Value& province) override;
    Journey* journey() const;  // the one that is looked at; nothing, where there are no provinces
    void visit(const Journey& other);
    void refresh();
    void showPlans();
    void showTravels();
    void showFinds(int hardship);
    void tick();

    void chooseHero();
    void act();
    void depart();
    void takeFinds();
    void ask(const Handler& then = {});  // after a lost answer

    RowList<Journey> provinces_;
    RowList<LogLine> log_;
    RowList<Finds> preview_;
    Tabs lengths_, hardships_, previews_;
    int province_ = 0, previewed_ = Journey::Normal;
    List<std::pair<Journey::State, int>> shown_;  // how each journey stands on the screen
    std::size_t dots_ = 0;                        // behind "on the road"
};

void addRoaming(Navigator& navigator);

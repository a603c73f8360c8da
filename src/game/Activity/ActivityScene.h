#pragma once
#include "data/Activities.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

class Navigator;

// An activity that runs, as the hub lists it.
struct ActivityTab {
    int number;               // that the servers have for it
    nbActivityShowType page;  // that shows it
    std::string name, icon;
};
// In the order of the hub. The page that somebody is led to is among them unless the servers have told that it is
// closed: not all tell of each.
List<ActivityTab> activityTabs(int ledTo = 0);

// All activities of these days, a page each. Their tabs stand in a strip, which follows what the player may see.
class ActivityScene : public BaseScene {
public:
    explicit ActivityScene(int page = 0);  // 0: where something free waits, or else the first

    Value spot() const override { return shown_; }
    void goTo(const Value& page) override;

private:
    void turnTo(const ActivityTab& tab);
    void bind(Ui& row, const ActivityTab& tab) const;
    void renewTabs();
    void askForCalls();
    const ActivityTab& firstTab() const;
    int placeOf(int number) const;

    PageRoom& room_;
    List<ActivityTab> activities_;
    RowList<ActivityTab> strip_;
    int shown_ = 0, ledTo_;
};

void addActivities(Navigator& navigator);

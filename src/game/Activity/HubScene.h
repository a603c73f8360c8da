#pragma once
#include "data/Activities.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

class Navigator;

// An activity that runs, as the hub lists it.
struct HubTab {
    int activityNumber;  // that the servers have for it
    HubPageId page;      // that shows it
    std::string name, iconName;
};
// In the order of the hub. The page that somebody is led to is among them unless the servers have told that it is
// closed: not all tell of each.
List<HubTab> visibleHubTabs(int requestedPage = 0);

// All activities of these days, a page each. Their tabs stand in a strip, which follows what the player may see.
class HubScene : public BaseScene {
public:
    explicit HubScene(int page = 0);  // 0: where something free waits, or else the first

    Json location() const override { return shownActivity_; }
    void goToLocation(const Json& page) override;

private:
    void openTab(const HubTab& tab);
    void fillTab(Ui& row, const HubTab& tab) const;
    void refetchTabs();
    void fetchWaitingMarks();
    const HubTab& firstTab() const;
    int tabIndexOf(int activityNumber) const;

    PageContainer& pageContainer_;
    List<HubTab> tabs_;
    RowList<HubTab> tabStrip_;
    int shownActivity_ = 0, requestedPage_;
};

void registerHubScreen(Navigator& navigator);

#pragma once
#include "data/Activities.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "ui/RowList.h"

class Navigator;

struct HubTab {
    // The number under which the servers know the activity.
    int serverActivityId;
    HubPageId pageId;
    std::string name, iconName;
};
// The result is in the order of the tabs. `linkedActivityId` is included even if the servers have not listed that
// activity, because they do not list all of them; it is left out only if they reported it as closed.
List<HubTab> visibleHubTabs(int linkedActivityId = 0);

// The activity hub: one page for each running activity, with a strip of tabs above.
class HubScene : public BaseScene {
public:
    // With 0, the hub opens the first page that has a reward to claim.
    explicit HubScene(int linkedActivityId = 0);

    Json locationInScreen() const override { return shownActivityId_; }
    void goToLocationInScreen(const Json& page) override;

private:
    void openTab(const HubTab& tab);
    void fillTab(Ui& row, const HubTab& tab) const;
    void updateTabs();
    void refetchBadges();
    const HubTab& tabWithRewardOrFirst() const;
    int tabIndexOf(int activityId) const;

    PageArea& pageArea_;
    List<HubTab> tabs_;
    RowList<HubTab> tabStrip_;
    int shownActivityId_ = 0, linkedActivityId_;
};

void registerHubScreen(Navigator& navigator);

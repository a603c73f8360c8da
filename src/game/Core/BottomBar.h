#pragma once
#include "ui/Screen.h"

// The six ways through the game. The one that the player is on is lit, and badges tell where something waits.
class BottomBar : public Widget, public Screen {
public:
    using LeaveGuard = std::function<void(const Handler& go)>;

    explicit BottomBar(LeaveGuard confirmLeaving);  // asked at each tap, and goes when it calls `go`

protected:
    void onEnter() override;

private:
    void setCampaignArrowVisible(bool isVisible);
    void greyOutLockedButtons();

    WeakRef<Node> campaignArrow_;
};

#pragma once
#include "ui/UiController.h"

// The main menu with its badges. The button of the current screen is highlighted.
class BottomBar : public Widget, public UiController {
public:
    // Each tap calls this function, which calls `leave` to leave the screen.
    using LeaveGuard = std::function<void(const Handler& leave)>;

    explicit BottomBar(LeaveGuard confirmLeaving);

protected:
    void onEnterActiveScene() override;

private:
    void setCampaignArrowVisible(bool isVisible);
    void greyOutLockedButtons();

    WeakRef<Node> campaignArrow_;
};

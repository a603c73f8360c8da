#pragma once
#include "game/Core/BaseScene.h"
#include "game/CrossContest/CrossContest.h"

// The main screen of the cross-server contest. Its pages depend on the current phase, which it follows while it is
// open.
class CrossContestScene : public BaseScene {
public:
    explicit CrossContestScene(int pageNumber = 1);

protected:
    void onEnter() override;
    void goBack() override;

private:
    void followPhase();
    int matchingPageIn(CrossContestPhase phase) const;
    void showPhaseTitle();

    CrossContestPhase phase_;
    PageContainer& pageContainer_;
};

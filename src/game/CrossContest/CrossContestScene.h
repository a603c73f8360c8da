#pragma once
#include "game/Core/BaseScene.h"
#include "game/CrossContest/CrossContest.h"

// The main screen of the cross-server contest. Its pages depend on the current phase, which it follows while it is
// open.
class CrossContestScene : public BaseScene {
public:
    explicit CrossContestScene(int pageNumber = 1);

protected:
    void onEnterActiveScene() override;
    void goBack() override;

private:
    void handlePhaseChange();
    int samePageNumberIn(CrossContestPhase newPhase) const;
    void showPhaseTitle();

    CrossContestPhase shownPhase_;
    PageArea& pageArea_;
};

#pragma once
#include "game/Core/BaseScene.h"
#include "game/CrossContest/Bracket.h"
#include "game/CrossContest/CrossContest.h"

// All sixteen and their way to the middle, where the champion stands. Matches that were fought can be watched, and
// whoever is touched shows his heroes.
class BracketScene : public BaseScene {
public:
    BracketScene();
    std::unique_ptr<BaseScene> makeResizedCopy() const override { return std::make_unique<BracketScene>(); }

private:
    void fetchBracket(bool isBackground);
    void followPhase();

    void drawAll();
    void drawPlayer(int slot);
    void drawMatch(int roundNumber, int matchNumber);
    void drawChampion();
    void showLineUp(int slot);
    void watchMatch(int roundNumber, int matchNumber);

    CrossContestPhase drawnPhase_;  // that the drawing shows
    Bracket bracket_;
    bool isLoaded_ = false;
};

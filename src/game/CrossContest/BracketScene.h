#pragma once
#include "game/Core/BaseScene.h"
#include "game/CrossContest/Bracket.h"
#include "game/CrossContest/CrossContest.h"

// Shows the bracket of the knockout rounds with the champion in the middle. The player can watch finished matches and
// view the heroes of all participants.
class BracketScene : public BaseScene {
public:
    BracketScene();
    std::unique_ptr<BaseScene> makeResizedCopy() const override { return std::make_unique<BracketScene>(); }

private:
    void fetchAndDrawBracket(bool isBackground);
    void refetchOrLeaveIfPhaseChanged();

    void drawAll();
    void drawPlayer(int slotIndex);
    void drawMatchButton(int roundNumber, int matchNumber);
    void drawChampionOrPhase();
    void openLineUpPopup(int slotIndex);
    void watchMatch(int roundNumber, int matchNumber);

    CrossContestPhase drawnPhase_;
    Bracket bracket_;
    bool isLoaded_ = false;
};

#pragma once
#include "game/Core/BaseScene.h"
#include "game/CrossContest/Bracket.h"
#include "game/CrossContest/CrossContest.h"

// All sixteen and their way to the middle, where the champion stands. Matches that were fought can be watched, and
// whoever is touched shows his heroes.
class BracketScene : public BaseScene {
public:
    BracketScene();
    std::unique_ptr<BaseScene> again() const override { return std::make_unique<BracketScene>(); }

private:
    void ask(bool quiet);
    void follow();

    void drawAll();
    void drawPlayer(int slot);
    void drawMatch(int round, int index);
    void drawMiddle();
    void look(int slot);
    void watch(int round, int index);

    KuafuState phase_;  // that the drawing shows
    Bracket bracket_;
    bool known_ = false;
};

#pragma once
#include "game/Core/BaseScene.h"
#include "game/CrossContest/CrossContest.h"

// The contest of several servers, with the pages that its phase has. It follows the phase while it is open.
class CrossContestScene : public BaseScene {
public:
    explicit CrossContestScene(int page = 1);

protected:
    void onEnter() override;
    void back() override;

private:
    void follow();
    int pageIn(KuafuState phase) const;
    void tellPhase();

    KuafuState phase_;
    PageRoom& room_;
};

#pragma once
#include <functional>

#include "game/Core/BaseScene.h"
#include "game/CrossContest/CrossContest.h"
#include "game/CrossContest/CrossPage.h"

// The contest of several servers, with the pages that its phase has. It follows the phase while it is open.
class CrossContestScene : public BaseScene {
public:
    CrossContestScene();

protected:
    void onEnter() override;
    void back() override;

private:
    struct Page {
        const char* title;
        std::function<std::unique_ptr<CrossPage>(Size size)> make;
        CrossPage* page = nullptr;
    };
    static std::vector<Page> pagesOf(KuafuState phase);
    void follow();
    void tellPhase();
    void show(int tab);

    KuafuState phase_;
    std::vector<Page> pages_;
};

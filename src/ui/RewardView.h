#pragma once
#include <functional>
#include <string>

#include "data/Reward.h"
#include "engine/List.h"
#include "engine/ListView.h"
#include "ui/ItemIcon.h"

// Things side by side, each with its count and its name. Those that find no room are scrolled to, and touching one
// tells all about it. Layouts have it as a strip, <rewards name="rewards"/>, or in lines, <rewards columns="5"/>;
// icon="72" makes them smaller, names="no" leaves the names out, align="center" has a short strip in the middle.
// Without a height it is as high as one line.
class RewardView : public ListView {
public:
    struct Form {
        int columns = 0;  // 0: a strip
        float icon = 84;
        bool names = true;
        bool centred = false;  // a strip that has room; lines always are
    };

    RewardView() : RewardView(Form()) {}
    explicit RewardView(const Form& form);
    // Where some may stand out, boxes from which one chooses move as well.
    void set(List<Reward> rewards, const std::function<bool(const Reward&)>& glows = {});

private:
    const Form form_;
};

// What the player has just received. `done` comes when it has been looked at, and at once if there is nothing to show;
// who needs a screen for it guards it.
void showRewards(List<Reward> rewards, const std::string& title = {}, std::function<void()> done = {});

// The same for what was bought or exchanged: how many there are now, and what they are good for.
void showBought(const Reward& things, bool exchanged = false);

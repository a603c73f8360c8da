#pragma once
#include <string>

#include "data/Reward.h"
#include "engine/List.h"
#include "ui/Popup.h"
#include "ui/RewardView.h"

void showInMiddle(RewardView& view, const List<Reward>& things);  // few of them; many are scrolled to

// What one blow at a boss has done and brought. It stays until the battle under it goes.
class BlowBox : public Popup {
public:
    struct Options {
        long long damage = 0;
        List<Reward> gains = {};
        Value triesLeft = {};      // nothing: they are not counted
        std::string outcome = {};  // how the boss is now, where that is told at once
        Handler leave = {};
    };
    explicit BlowBox(const Options& options);

protected:
    void back() override { tell(leave_); }

private:
    const Handler leave_;
};

// How the fight against a boss has ended, for everybody and for the player. It stays until the screen changes.
class BossEndBox : public Popup {
public:
    struct Options {
        std::string killer = {};  // "": it has survived
        const char *killed = "", *escaped = "";
        long long damage = 0;
        int rank = 0;  // 0: none
        List<Reward> gains = {};
        Handler leave = {};
    };
    explicit BossEndBox(const Options& options);

protected:
    void back() override { tell(leave_); }

private:
    const Handler leave_;
};

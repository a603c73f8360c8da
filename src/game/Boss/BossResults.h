#pragma once
#include <string>

#include "data/ItemStack.h"
#include "engine/List.h"
#include "ui/Popup.h"
#include "ui/RewardView.h"

void showCentered(RewardView& view, const List<ItemStack>& items);  // few of them; many are scrolled to

// What one blow at a boss has done and brought. It stays until the battle under it goes.
class BossHitResultPopup : public Popup {
public:
    struct Options {
        long long damage = 0;
        List<ItemStack> gains = {};
        Json remainingTries = {};        // nothing: they are not counted
        std::string bossStateText = {};  // how the boss is now, where that is told at once
        Handler onLeave = {};
    };
    explicit BossHitResultPopup(const Options& options);

protected:
    void goBack() override { notifyOpener(onLeave_); }

private:
    const Handler onLeave_;
};

// How the fight against a boss has ended, for everybody and for the player. It stays until the screen changes.
class BossFightEndPopup : public Popup {
public:
    struct Options {
        std::string killerName = {};  // "": it has survived
        const char *killedText = "", *survivedText = "";
        long long damage = 0;
        int position = 0;  // 0: none
        List<ItemStack> gains = {};
        Handler onLeave = {};
    };
    explicit BossFightEndPopup(const Options& options);

protected:
    void goBack() override { notifyOpener(onLeave_); }

private:
    const Handler onLeave_;
};

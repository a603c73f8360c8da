#pragma once
#include <string>

#include "data/ItemStack.h"
#include "engine/List.h"
#include "ui/Popup.h"

// Shows the damage of one fight against a boss, and its rewards. It stays open until the battle below it is removed.
class BossAttackResultPopup : public Popup {
public:
    struct Options {
        long long damage = 0;
        List<ItemStack> gains = {};
        // The value is null if the number of tries is unlimited.
        Json remainingTries = {};
        // The state of the boss after the fight, if the server reports it in the same reply.
        std::string bossStateText = {};
        Handler leaveBattle = {};
    };
    explicit BossAttackResultPopup(const Options& options);

protected:
    void goBack() override { notifyOpener(leaveBattle_); }

private:
    const Handler leaveBattle_;
};

// Shows how the fight against a boss has ended, and the player's part in it. It stays open until the screen changes.
class BossFightEndPopup : public Popup {
public:
    struct Options {
        // The name is empty if the boss has survived.
        std::string killerName = {};
        const char *killerSuffixTextKey = "", *survivedTextKey = "";
        long long ownDamage = 0;
        // The value is 0 if the player has no position.
        int ownPosition = 0;
        List<ItemStack> gains = {};
        Handler leaveScreen = {};
    };
    explicit BossFightEndPopup(const Options& options);

protected:
    void goBack() override { notifyOpener(leaveScreen_); }

private:
    const Handler leaveScreen_;
};

#pragma once
#include "data/Levels.h"
#include "engine/List.h"
#include "ui/Popup.h"

// Celebrates a rise in the player's level.
class LevelUpPopup : public Popup {
public:
    struct Options {
        int levelBefore, level;
        int energyBefore;  // before the gain
        LevelUpGains gains;
    };
    explicit LevelUpPopup(const Options& options);
};

// If the player's level has risen since the last time: hands over what that brings, celebrates it, and announces the
// features that have opened, one after the other. Then comes `done`.
void showLevelUp(Scope& owner, Scope::Handler then = {});

// Does so around the result of a battle: the new level is celebrated over it, what it opens is told on leaving.
class BattleLevelUp {
public:
    explicit BattleLevelUp(Scope& battleResult) : battleResult_(battleResult) {}
    void showLevel();

    // `before` comes ahead of the news, which may lead the player away, and calls `next` for them.
    using BeforeNews = std::function<void(Scope::Handler next)>;
    void announceFeaturesThen(const Scope::Handler& then, const BeforeNews& before = {});

private:
    Scope& battleResult_;
    List<Feature> openedFeatures_;
};

#pragma once
#include "data/Levels.h"
#include "engine/List.h"
#include "ui/Popup.h"

// Celebrates a rise in the player's level.
class LevelUpPopup : public Popup {
public:
    struct Options {
        int levelBefore, level;
        int energyBefore;
        LevelUpGains gains;
    };
    explicit LevelUpPopup(const Options& options);
};

// If the player's level has risen since the last call, adds the gains, celebrates the level and announces the features
// that have opened. `then` is called in any case.
void addLevelUpGainsAndCelebrate(Scope& owner, Scope::Handler then = {});

// Does the same around the result of a battle: the new level is celebrated above the result, and the features are
// announced when the player leaves it.
class BattleLevelUp {
public:
    explicit BattleLevelUp(Scope& battleResult) : battleResult_(battleResult) {}
    void addGainsAndCelebrate();

    // This runs before the announcements, which may lead the player to another screen, and has to call `next`.
    using BeforeFeatureAnnouncements = std::function<void(Scope::Handler next)>;
    void announceFeaturesThen(const Scope::Handler& then,
                              const BeforeFeatureAnnouncements& beforeFeatureAnnouncements = {});

private:
    Scope& battleResult_;
    List<Feature> openedFeatures_;
};

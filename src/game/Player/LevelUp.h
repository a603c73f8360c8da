#pragma once
#include "data/Levels.h"
#include "ui/Popup.h"

// Celebrates a rise in the player's level.
class LevelUp : public Popup {
public:
    struct Options {
        int before, now;
        int energy;  // before the gain
        LevelGain gain;
    };
    explicit LevelUp(const Options& options);
};

// What belongs to the end of a battle. If the player's level has risen since the last time: hands over what that
// brings, celebrates it, and announces the features that have opened, one after the other. Then, or at once, comes
// `done`.
void celebrateLevel(Scope& asking, Scope::Handler done = {});

#pragma once
#include "data/Levels.h"
#include "engine/List.h"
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

// If the player's level has risen since the last time: hands over what that brings, celebrates it, and announces the
// features that have opened, one after the other. Then comes `done`.
void celebrateLevel(Scope& asking, Scope::Handler done = {});

// Does so around the result of a battle: the new level is celebrated over it, what it opens is told on leaving.
class Rise {
public:
    explicit Rise(Scope& result) : result_(result) {}
    void show();

    // `before` comes ahead of the news, which may lead the player away, and calls `next` for them.
    using BeforeNews = std::function<void(Scope::Handler next)>;
    void leave(const Scope::Handler& done, const BeforeNews& before = {});

private:
    Scope& result_;
    List<OPENCHECK_TYPE> opened_;
};

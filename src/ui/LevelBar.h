#pragma once
#include "engine/Scope.h"
#include "ui/Ui.h"

// How far something has come within its level.
struct Progress {
    int level = 0;
    double exp = 0, needed = 0;  // for the next level; 0: there is none

    float share() const { return needed > 0 ? float(std::clamp(exp / needed, 0.0, 1.0)) : 1; }
};

// The level and the way to the next one. Behind it pulses how far a step would lead. Once that is taken the bar runs
// up, through all levels between. Layouts have it as <level name="levelBar" width="fill"/>.
class LevelBar : public Widget {
public:
    LevelBar() : Widget({300, 34}) { setAnchor({0.5f, 0.5f}); }
    void set(const Progress& now, const Progress& next);
    void set(const Progress& now) { set(now, now); }
    void grow(const Progress& now);  // from where it stands; then nothing more is promised

private:
    void build();
    void showNow(const Progress& now);
    void onSize() override;

    Ui ui_;
    Progress now_, next_;
};

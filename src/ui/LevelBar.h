#pragma once
#include "engine/Scope.h"
#include "ui/Ui.h"

// How far something has come within its level.
struct LevelProgress {
    int level = 0;
    double experience = 0, neededExperience = 0;  // for the next level; 0: there is none

    float completedShare() const {
        return neededExperience > 0 ? float(std::clamp(experience / neededExperience, 0.0, 1.0)) : 1;
    }
};

// The level and the way to the next one. Behind it pulses how far a step would lead. Once that is taken the bar runs
// up, through all levels between. Layouts have it as <level name="levelBar" width="fill"/>.
class LevelBar : public Widget {
public:
    LevelBar() : Widget({300, 34}) { setAnchor({0.5f, 0.5f}); }
    void setProgress(const LevelProgress& current, const LevelProgress& expected);
    void setProgress(const LevelProgress& current) { setProgress(current, current); }
    void animateTo(const LevelProgress& progress);  // from where it stands; then nothing more is promised

private:
    void buildLayout();
    void showProgress(const LevelProgress& progress);
    void onSizeChanged() override;

    Ui ui_;
    LevelProgress current_, expected_;
};

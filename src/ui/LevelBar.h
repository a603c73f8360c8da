#pragma once
#include "engine/Scope.h"
#include "ui/Ui.h"

struct LevelProgress {
    int level = 0;
    // Both numbers count from the start of the level. `experienceOfWholeLevel` is 0 at the highest level.
    double experienceInLevel = 0, experienceOfWholeLevel = 0;

    float completedShare() const {
        return experienceOfWholeLevel > 0 ? float(std::clamp(experienceInLevel / experienceOfWholeLevel, 0.0, 1.0)) : 1;
    }
};

// A bar with a level and the progress towards the next one. Layouts create it with <level name="levelBar"
// width="fill"/>.
class LevelBar : public Widget {
public:
    LevelBar() : Widget({300, 34}) { setAnchor({0.5f, 0.5f}); }
    // The progress that the next step would lead to pulses behind the current one.
    void setProgress(const LevelProgress& current, const LevelProgress& expected);
    void setProgress(const LevelProgress& current) { setProgress(current, current); }
    // Fills the bar up to the new progress, through all levels between.
    void animateTo(const LevelProgress& progress);

private:
    void buildLayout();
    void showProgress(const LevelProgress& progress);
    void onSizeChanged() override;

    Ui ui_;
    LevelProgress current_, expected_;
};

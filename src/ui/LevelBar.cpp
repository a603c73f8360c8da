/*
 * Shows a level with its bar and numbers, and the progress that a next step would bring.
 * setProgress builds the layout if there is none, stores both progresses, stops what was running
 * and starts afresh; a change of size goes through it too, with the stored pair. animateTo sets
 * the final state first, then goes back to the old one and climbs from there.
 */
#include "ui/LevelBar.h"

#include "data/Texts.h"
#include "engine/Layout.h"
#include "ui/Animations.h"

namespace {

// The current level and the expected one alternate.
constexpr double turnSeconds = 1;
constexpr double minClimbSeconds = 0.6, secondsPerLevel = 0.35, maxClimbSeconds = 2;

std::string shareText(const LevelProgress& at) {
    return at.experienceOfWholeLevel > 0 ? fmt::format("{:.0f}/{:.0f}", at.experienceInLevel, at.experienceOfWholeLevel)
                                         : tr("@HighestLevel");
}

}  // namespace

void LevelBar::buildLayout() {
    if (children().empty())
        addChild(loadLayout("growth/level_bar", ui_, {.sizeOverride = size()}), {.parentAnchor = Point{0.5f, 0.5f}});
}

void LevelBar::onSizeChanged() {
    if (children().empty()) return;
    destroyChildren();
    setProgress(current_, expected_);
}

void LevelBar::showProgress(const LevelProgress& progress) {
    ui_.setText("levelLabel", levelText(progress.level));
    ui_.setShare("nowBar", progress.completedShare());
    ui_.setText("shareLabel", shareText(progress));
}

void LevelBar::setProgress(const LevelProgress& current, const LevelProgress& expected) {
    buildLayout();
    current_ = current;
    expected_ = expected;
    Node &bar = ui_["nowBar"], &preview = ui_["previewBar"];
    const std::array present = {&ui_["levelLabel"], &ui_["shareLabel"]};
    const std::array coming = {&ui_["nextLabel"], &ui_["nextShareLabel"]};
    // A fade that is stopped halfway leaves its node half transparent, hence the full opacity.
    for (Node* node : {&bar, &preview, present[0], present[1], coming[0], coming[1]}) {
        stopOwnActions(*node);
        node->setOpacity(255);
    }
    showProgress(current);
    const bool rises = expected.level > current.level,
               grows = rises || expected.experienceInLevel > current.experienceInLevel;
    // On a rise the expected share belongs to a higher level, so the preview fills the rest of
    // this one.
    ui_.setShare("previewBar", rises ? 1 : expected.completedShare());
    ui_.setVisible("previewBar", grows);
    if (grows) runAction(preview, pulseOpacity());

    if (grows && !rises)
        ui_.setText("shareLabel", fmt::format("{:.0f} +{:.0f} / {:.0f}", current.experienceInLevel,
                                              expected.experienceInLevel - current.experienceInLevel,
                                              current.experienceOfWholeLevel));

    ui_.setText("nextLabel", levelText(expected.level));
    ui_.setText("nextShareLabel", shareText(expected));
    for (Node* node : coming) node->setVisible(rises);
    if (!rises) return;
    const Action come = fadeTo(turnSeconds, 255), go = fadeTo(turnSeconds, 0);
    // One round takes four turns: the present labels fade out in the first and return in the
    // fourth, the coming ones appear in the second and go in the third, so the two never overlap.
    for (Node* node : present) runAction(*node, repeatForever(sequence(go, wait(2 * turnSeconds), come)));
    for (Node* node : coming) {
        node->setOpacity(0);
        runAction(*node, repeatForever(sequence(wait(turnSeconds), come, go, wait(turnSeconds))));
    }
}

void LevelBar::animateTo(const LevelProgress& progress) {
    // Copied first, because setProgress overwrites `current_`.
    const LevelProgress previous = current_;
    setProgress(progress);
    // Level and share make one number: level 3 at 50% to level 5 at 25% is 3.5 to 5.25, so 1.75
    // levels in 0.35 * 1.75 = 0.61 seconds. Halfway, 4.375 shows level 4 and a bar at 37.5%.
    const double startLevel = previous.level + double(previous.completedShare()),
                 gainedLevels = progress.level + double(progress.completedShare()) - startLevel;
    if (gainedLevels <= 0 || previous.experienceOfWholeLevel == 0) return;
    showProgress(previous);
    const auto climb = [=, this](Node&, float share) {
        // The end is set exactly: the full share at a highest level of 10 would add up to 11 and
        // show level 11 with an empty bar.
        if (share >= 1) return showProgress(progress);
        const double shownLevel = startLevel + gainedLevels * double(share);
        ui_.setText("levelLabel", levelText(int(shownLevel)));
        ui_.setShare("nowBar", float(shownLevel - std::floor(shownLevel)));
    };
    runAction(ui_["nowBar"], tween(std::clamp(secondsPerLevel * gainedLevels, minClimbSeconds, maxClimbSeconds), climb,
                                   Easing::InOut));
}

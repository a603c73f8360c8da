/*
 * Keeps a count within its limits while the player taps, holds or types. Buttons go through
 * `changeBy` and typed text through the field's handler, but both end in `setCount`, which clamps,
 * shows and reports the number. `configure` replaces the limits and the callback first, because
 * `setCount` uses them.
 */
#include "ui/CountStepper.h"

#include "data/Texts.h"
#include "engine/Clock.h"
#include "engine/Layout.h"
#include "engine/TextField.h"
#include "ui/Toast.h"
#include "ui/UiController.h"

namespace {
constexpr double repeatSeconds = 0.1;
// A held button would repeat the toast all the time.
constexpr double messagePauseSeconds = 2;
}  // namespace

CountStepper::CountStepper() {
    Node& layout = addChild(loadLayout("public/stepper", ui_));
    setSize(layout.size());
    const std::pair<const char*, int> steps[] = {{"minus10", -10}, {"minus1", -1}, {"plus1", 1}, {"plus10", 10}};
    for (const auto& [name, difference] : steps)
        makeTappable(ui_[name], [this, change = difference] { changeBy(change); },
                     {.holdRepeatIntervalSeconds = repeatSeconds, .soundName = sfx::confirm});
    auto& field = ui_.get<TextField>("count");
    field.onPlayerEdit([this, &field] {
        const std::string written = field.text();
        const int count = Json(written).toInt(1);
        if (count > options_.maxCount) showMaxReached();
        setCount(count);
        // `setCount` has emptied the field, so an accepted text is put back for further typing.
        // With a maximum of 50, "7" stays, but "70" gives way to the placeholder 50.
        if (count == count_) field.setText(written);
    });
}

void CountStepper::configure(Options options) {
    options_ = std::move(options);
    setCount(options_.initialCount);
}

// `setCount` keeps the number above 0, so that ten less than ten is one.
void CountStepper::changeBy(int difference) {
    // Only a step up from the maximum itself shows the toast; from 45 of 50, ten more just stops
    // at 50.
    if (difference > 0 && count_ >= options_.maxCount)
        showMaxReached();
    else
        setCount(count_ + difference);
}

void CountStepper::showMaxReached() {
    const double now = theClock().realSecondsSinceStart();
    if (now - lastMaxReachedAtRealSeconds_ > messagePauseSeconds)
        showToast(options_.maxReachedMessageOverride.empty() ? tr("@MaxNumber") : options_.maxReachedMessageOverride);
    // The time is also updated when no toast was shown, so a held button stays quiet until it has
    // rested for more than two seconds.
    lastMaxReachedAtRealSeconds_ = now;
}

void CountStepper::setCount(int count) {
    // The range is 1 to 50 for a maximum of 50, and 0 to 0 for a maximum of 0.
    count_ = std::clamp(count, std::min(1, options_.maxCount), std::max(0, options_.maxCount));
    auto& field = ui_.get<TextField>("count");
    // The number is a placeholder, so that it disappears when the player types.
    field.setPlaceholder(std::to_string(count_));
    field.setText("");
    if (options_.onInitialOrNewCount) options_.onInitialOrNewCount(count_);
}

#include "ui/CountStepper.h"

#include "data/Texts.h"
#include "engine/Clock.h"
#include "engine/Layout.h"
#include "ui/Screen.h"
#include "ui/Toast.h"

namespace {
constexpr double repeatEvery = 0.1;
constexpr double sayAgainAfter = 2;  // a held button asks all the time
}  // namespace

CountStepper::CountStepper() {
    Node& look = add(loadLayout("public/stepper", ui_));
    setSize(look.size());
    const std::pair<const char*, int> steps[] = {{"minus10", -10}, {"minus1", -1}, {"plus1", 1}, {"plus10", 10}};
    for (const auto& [name, by] : steps)
        onTap(ui_[name], [this, by = by] { step(by); }, {.repeat = repeatEvery, .sound = sfx::confirm});
}

void CountStepper::open(Options options) {
    options_ = std::move(options);
    set(options_.count);
}

// Ten less than ten is one.
void CountStepper::step(int by) {
    if (by > 0 && count_ >= options_.most) {
        const double now = theClock().real();
        if (now - said_ > sayAgainAfter) toast(options_.full.empty() ? tr("@MaxNumber") : options_.full);
        said_ = now;
        return;
    }
    set(count_ + by);
}

void CountStepper::set(int count) {
    count_ = std::clamp(count, std::min(1, options_.most), std::max(0, options_.most));
    ui_.text("count", std::to_string(count_));
    if (options_.changed) options_.changed(count_);
}

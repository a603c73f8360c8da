#include "ui/CountStepper.h"

#include "data/Texts.h"
#include "engine/Clock.h"
#include "engine/Layout.h"
#include "engine/TextField.h"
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
    auto& field = ui_.get<TextField>("count");
    field.onChange([this, &field] {
        const std::string written = field.text();
        const int count = Value(written).toInt(1);
        if (count > options_.most) sayFull();
        set(count);
        if (count == count_) field.setText(written);
    });
}

void CountStepper::open(Options options) {
    options_ = std::move(options);
    set(options_.count);
}

// Ten less than ten is one.
void CountStepper::step(int by) {
    by > 0 && count_ >= options_.most ? sayFull() : set(count_ + by);
}

void CountStepper::sayFull() {
    const double now = theClock().real();
    if (now - said_ > sayAgainAfter) toast(options_.full.empty() ? tr("@MaxNumber") : options_.full);
    said_ = now;
}

void CountStepper::set(int count) {
    count_ = std::clamp(count, std::min(1, options_.most), std::max(0, options_.most));
    auto& field = ui_.get<TextField>("count");
    field.setPlaceholder(std::to_string(count_));  // gives way to what the player writes
    field.setText("");
    if (options_.changed) options_.changed(count_);
}

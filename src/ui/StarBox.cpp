/*
 * Lets the player mark star numbers from one to four and hands the marked set to a callback on
 * confirming. Taps only change the set; the check sprites are then redrawn from it.
 */
#include "ui/StarBox.h"

namespace {
constexpr int most = 4;  // better ones are only picked by hand
}

StarBox::StarBox(Options options) : Popup({.layout = "public/stars"}) {
    if (!options.title.empty()) ui.text("titleLabel", options.title);
    for (int stars = 1; stars <= most; ++stars)
        onTap(fmt::format("starBtn{}", stars), [this, stars] {
            // `erase` returns 0 for a number that was not marked, so a second tap undoes the
            // first.
            if (!chosen_.erase(stars)) chosen_.insert(stars);
            refresh();
        });
    onTap("allBtn", [this] {
        for (int stars = 1; stars <= most; ++stars) chosen_.insert(stars);
        refresh();
    });
    onTap("confirmBtn", [this, done = std::move(options.done)] {
        tell(done, chosen_);
        close();
    });
}

void StarBox::refresh() {
    ui.each("checkSprite", 1, most, [this](Node& check, int stars) {
        ui.picture(check.name(), chosen_.contains(stars) ? "checkbox/on" : "checkbox/off");
    });
}

/*
 * Keeps a set of chosen star numbers, which the buttons change and `refresh` turns into check
 * marks. Confirming hands the set to the opener, even if it is empty.
 */
#include "ui/ChoiceByStarsPopup.h"

namespace {
// Items with more stars can only be chosen one by one.
constexpr int maxStars = 4;
}  // namespace

ChoiceByStarsPopup::ChoiceByStarsPopup(Options options) : Popup({.layout = "public/stars"}) {
    if (!options.title.empty()) ui.setText("titleLabel", options.title);
    for (int stars = 1; stars <= maxStars; ++stars)
        onTap(fmt::format("starBtn{}", stars), [this, stars] {
            // `erase` returns 0 if the number was not in the set, so a second tap takes the choice
            // back.
            if (!chosenStars_.erase(stars)) chosenStars_.insert(stars);
            refresh();
        });
    onTap("allBtn", [this] {
        // This only adds numbers, so a second tap on the button changes nothing.
        for (int stars = 1; stars <= maxStars; ++stars) chosenStars_.insert(stars);
        refresh();
    });
    onTap("confirmBtn", [this, onChosen = std::move(options.onChosen)] {
        notifyOpener(onChosen, chosenStars_);
        close();
    });
}

void ChoiceByStarsPopup::refresh() {
    ui.forEach("checkSprite", 1, maxStars, [this](Node& check, int stars) {
        ui.setPicture(check.name(), chosenStars_.contains(stars) ? "checkbox/on" : "checkbox/off");
    });
}

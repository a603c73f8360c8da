#pragma once
#include "data/Price.h"
#include "ui/Popup.h"
#include "ui/RichText.h"

// Asks how many of an item to use, buy or exchange. With a price it shows the total, and it stays open if the player
// cannot afford that.
//     open<CountPopup>({.title = tr("@Use"), .text = item.name(), .maxCount = 99, .onConfirmed = useItems});
class CountPopup : public Popup {
public:
    struct Options {
        std::string title;
        RichString text;
        int maxCount = 1;
        // A toast for players who ask for more than `maxCount`; there is a default.
        std::string maxReachedMessageOverride = {};
        // Returns a text about the chosen number, which is shown below it.
        std::function<RichString(int count)> noteFor = {};
        std::optional<Price> price = {};
        std::function<void(int count)> onConfirmed;
        bool closesOnConfirm = true;
    };
    explicit CountPopup(Options options);
};

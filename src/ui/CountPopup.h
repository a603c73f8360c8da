#pragma once
#include "data/Price.h"
#include "ui/Popup.h"
#include "ui/RichText.h"

// Asks how many of something to use, buy or exchange. With a price it says what they cost together, and whoever cannot
// pay so many reads that and may choose again.
//     open<CountPopup>({.title = tr("@Use"), .text = item.name(), .most = item.count, .done = [this](int n) { use(n);
//     }});
class CountPopup : public Popup {
public:
    struct Options {
        std::string title;
        RichString text;
        int maxCount = 1;
        std::string maxReachedMessage = {};                 // said to those who want more
        std::function<RichString(int count)> noteFor = {};  // what is to be said of so many
        std::optional<Price> price = {};
        std::function<void(int count)> onConfirmed;
        bool closesOnConfirm = true;  // else it stays until somebody closes it
    };
    explicit CountPopup(Options options);
};

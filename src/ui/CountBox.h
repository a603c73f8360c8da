#pragma once
#include "data/Price.h"
#include "ui/Popup.h"
#include "ui/RichText.h"

// Asks how many of something to use, buy or exchange. With a price it says what they cost together, and whoever cannot
// pay so many reads that and may choose again.
//     open<CountBox>({.title = tr("@Use"), .text = item.name(), .most = item.count, .done = [this](int n) { use(n);
//     }});
class CountBox : public Popup {
public:
    struct Options {
        std::string title;
        Words text;
        int most = 1;
        std::string full = {};                      // said to those who want more
        std::function<Words(int count)> note = {};  // what is to be said of so many
        std::optional<Price> price = {};
        std::function<void(int count)> done;
        bool closes = true;  // else it stays until somebody closes it
    };
    explicit CountBox(Options options);
};

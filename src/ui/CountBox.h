#pragma once
#include "ui/Popup.h"
#include "ui/RichText.h"

// Asks how many of something to use, buy or exchange.
//     open<CountBox>({.title = tr("@Use"), .text = item.name(), .most = item.count, .done = [this](int n) { use(n);
//     }});
class CountBox : public Popup {
public:
    struct Options {
        std::string title;
        Words text;
        int most = 1;
        std::string full = {};                              // said to those who want more
        std::function<Words(int count)> cost = {};          // what so many cost; else nothing is said of it
        std::function<std::string(int count)> refuse = {};  // why it cannot be so many; "": it can
        std::function<void(int count)> done;
    };
    explicit CountBox(Options options);
};

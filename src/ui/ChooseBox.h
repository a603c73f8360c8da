#pragma once
#include "data/Reward.h"
#include "engine/List.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// One out of several things.
class ChooseBox : public Popup {
public:
    struct Options {
        std::string title;
        std::string text = {};  // above them
        List<Reward> things;
        List<std::string> notes = {};  // in place of what is usually said of each
        bool glow = false;
        std::function<void(int place)> done;  // from 0
    };
    explicit ChooseBox(Options options);

private:
    RowList<int> list_;
    int chosen_ = -1;
};

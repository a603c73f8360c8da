#pragma once
#include "data/Item.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// One of the things that an item can become.
class ChooseBox : public Popup {
public:
    struct Options {
        Item from;
        std::function<void(int id)> done;
    };
    explicit ChooseBox(Options options);

private:
    RowList<Reward> list_;
    Reward chosen_;
};

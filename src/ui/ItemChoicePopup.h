#pragma once
#include "data/ItemStack.h"
#include "engine/List.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// One out of several things.
class ItemChoicePopup : public Popup {
public:
    struct Options {
        std::string title;
        std::string text = {};  // above them
        List<ItemStack> items;
        List<std::string> descriptions = {};  // in place of what is usually said of each
        bool hasGlow = false;
        std::function<void(int place)> onChosen;  // from 0
    };
    explicit ItemChoicePopup(Options options);

private:
    RowList<int> list_;
    int chosenIndex_ = -1;
};

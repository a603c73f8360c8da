#pragma once
#include "data/ItemStack.h"
#include "engine/List.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// Lets the player choose one of several items.
class ItemChoicePopup : public Popup {
public:
    struct Options {
        std::string title;
        std::string text = {};
        List<ItemStack> items;
        // These texts replace the items' own descriptions.
        List<std::string> descriptionOverrides = {};
        bool iconsGlow = false;
        std::function<void(int itemIndex)> onChosen;
    };
    explicit ItemChoicePopup(Options options);

private:
    RowList<int> list_;
    int chosenIndex_ = -1;
};

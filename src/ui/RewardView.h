#pragma once
#include <functional>
#include <string>

#include "data/ItemStack.h"
#include "engine/List.h"
#include "engine/ListView.h"
#include "ui/ItemIcon.h"

// Things side by side, each with its count and its name. Those that find no room are scrolled to, and touching one
// tells all about it. Layouts have it as a strip, <rewards name="rewards"/>, or in lines, <rewards columns="5"/>;
// icon="72" makes them smaller, names="no" leaves the names out, align="center" has a short strip in the middle.
// Without a height it is as high as one line.
class RewardView : public ListView {
public:
    struct Style {
        int columnCount = 0;  // 0: a strip
        float iconSize = 84;
        bool showsNames = true;
        bool isCentered = false;  // a strip that has room; lines always are
    };

    RewardView() : RewardView(Style()) {}
    explicit RewardView(const Style& style);
    // Where some may stand out, boxes from which one chooses move as well.
    void setRewards(List<ItemStack> rewards, const std::function<bool(const ItemStack&)>& isHighlighted = {});

private:
    const Style style_;
};

// What the player has just received. `done` comes when it has been looked at, and at once if there is nothing to show;
// who needs a screen for it guards it.
void showRewards(List<ItemStack> rewards, const std::string& title = {}, std::function<void()> onClosed = {});

// The same for what was bought or exchanged: how many there are now, and what they are good for.
void showPurchasedItem(const ItemStack& item, bool isExchange = false);

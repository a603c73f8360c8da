#pragma once
#include <functional>
#include <string>

#include "data/ItemStack.h"
#include "engine/List.h"
#include "engine/ListView.h"
#include "ui/ItemIcon.h"

// Icons of items with their counts and names, which can be scrolled. A tap on an icon opens its item info. Layouts
// create it as a strip, <rewards name="rewards"/>, or with several rows, <rewards columns="5"/>. icon="72" sets the
// icon size, names="no" hides the names, and align="center" centers a short strip. Without a height it is as high as
// one row.
class RewardsView : public ListView {
public:
    struct Style {
        static constexpr int allInOneStrip = 0;
        int columnCount = allInOneStrip;
        float iconSize = 84;
        bool showsNames = true;
        // This applies to strips only; rows are always centered.
        bool isStripCentered = false;
    };

    RewardsView() : RewardsView(Style()) {}
    explicit RewardsView(const Style& style);
    // Items for which `isHighlighted` returns true glow.
    void setRewards(List<ItemStack> rewards, const std::function<bool(const ItemStack&)>& isHighlighted = {});

private:
    const Style style_;
};

// Shows what the player has just received. `onClosed` is called when the popup closes, or soon if there are no
// rewards.
void showRewards(List<ItemStack> rewards, const std::string& title = {}, std::function<void()> onClosed = {});

// Shows an item that was bought or exchanged, with its description.
void showPurchasedItem(const ItemStack& item, bool isExchange = false);

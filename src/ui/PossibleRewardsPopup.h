#pragma once
#include "data/ItemStack.h"
#include "engine/List.h"
#include "ui/Popup.h"

// Shows all items that a draw or a chest can bring.
class PossibleRewardsPopup : public Popup {
public:
    struct Options {
        List<ItemStack> items;
    };
    explicit PossibleRewardsPopup(const Options& options);
};
// Reads the items of a row of the table of pools.
List<ItemStack> poolItems(const Json& poolId);

#pragma once
#include "data/ItemStack.h"
#include "engine/List.h"
#include "ui/Popup.h"

// All that a draw, a slot or a chest can bring.
class PossibleRewardsPopup : public Popup {
public:
    struct Options {
        List<ItemStack> items;
    };
    explicit PossibleRewardsPopup(const Options& options);
};
List<ItemStack> poolItems(const Json& poolId);  // by its number in the table of pools

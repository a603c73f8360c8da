#pragma once
#include "data/ItemStack.h"
#include "engine/List.h"
#include "ui/Popup.h"

// Shows all items that a draw or a chest can bring.
class PossibleRewardsPopup : public Popup {
public:
    explicit PossibleRewardsPopup(const List<ItemStack>& items);
};
// Reads the items of a row of the table of pools.
List<ItemStack> poolItems(const Json& poolId);

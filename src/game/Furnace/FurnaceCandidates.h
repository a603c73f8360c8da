#pragma once
#include <array>
#include <string>

#include "data/BagItem.h"
#include "data/ItemKind.h"
#include "data/OwnedItem.h"
#include "engine/List.h"

// The furnace melts items down to materials, or resets a trained item and returns what was spent on it.
enum class FurnaceMode { Melt = 1, Rebirth };

// An owned item with the server's record of what the furnace can do with it.
struct FurnaceItem : OwnedItem {
    FurnaceItem(ItemKind itemKind, const Json& entry);

    bool isAllowed(FurnaceMode mode) const {
        return record[mode == FurnaceMode::Melt ? "refining" : "reborn"].toInt() == 1;
    }
    List<ItemStack> rewards(FurnaceMode mode) const;
    long long rebirthCostGold() const { return record["cost"].toLong(); }
    bool isHighQualityOrRanked() const;
    // Returns the complete item from the player's lists, if known. The furnace's record lacks part of its training.
    OwnedItem completeOwnedItem() const;
};

// Holds all items that may go into the furnace. A `kindIndex` is an index into `itemKinds`.
class FurnaceCandidates {
public:
    static constexpr int itemKindCount = 6;
    static constexpr std::array<ItemKind, itemKindCount> itemKinds{
        ItemKind::Hero, ItemKind::Equipment, ItemKind::Book, ItemKind::Pet, ItemKind::Costume, ItemKind::Manual};

    void load(const Json& reply);
    List<FurnaceItem> ofKind(int kindIndex, FurnaceMode mode) const;

    // Returns the items that the quick-add buttons may choose. Valuable and trained items are included only if there
    // are no others, and such heroes never are.
    List<FurnaceItem> quickAddCandidates(int kindIndex) const;
    void remove(int kindIndex, const List<InstanceId>& instanceIds);
    void update(int kindIndex, const InstanceId& instanceId, const Json& changedValues);

private:
    std::array<List<FurnaceItem>, itemKindCount> itemsByKind_;
};

// Returns one stack for each kind of item.
List<ItemStack> totalRewards(const List<FurnaceItem>& items, FurnaceMode mode);

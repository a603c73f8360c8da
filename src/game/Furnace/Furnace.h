#pragma once
#include <array>
#include <string>

#include "data/BagItem.h"
#include "data/ItemKind.h"
#include "data/OwnedItem.h"
#include "engine/List.h"

// What the furnace does: it melts things down, or gives back what was put into one of them.
enum class FurnaceMode { Melt = 1, Rebirth };

// Something of the player's own that may go into the furnace.
struct FurnaceItem : OwnedItem {
    FurnaceItem(ItemKind kind, const Json& entry);

    bool isAllowed(FurnaceMode mode) const {
        return record[mode == FurnaceMode::Melt ? "refining" : "reborn"].toInt() == 1;
    }
    List<ItemStack> rewards(FurnaceMode mode) const;
    long long rebirthCostGold() const { return record["cost"].toLong(); }  // of its rebirth, in gold
    bool needsConfirmation() const;                                        // the player is asked before it is melted
    OwnedItem ownedItem() const;  // as it was trained, of which the furnace tells but a part
};

// All of them, in six kinds. The server says what may be melted, and what each gives.
class Furnace {
public:
    static constexpr int kindCount = 6;
    static constexpr std::array<ItemKind, kindCount> itemKinds{ItemKind::Hero, ItemKind::Equipment, ItemKind::Book,
                                                               ItemKind::Pet,  ItemKind::Costume,   ItemKind::Manual};

    void load(const Json& reply);
    List<FurnaceItem> candidates(int kindIndex, FurnaceMode mode) const;  // kinds count from 0

    // What is added without being chosen one by one: precious and trained things only if there are no others. Heroes
    // whom somebody may still need are never among them.
    List<FurnaceItem> autoChoice(int kindIndex) const;
    void remove(int kindIndex, const List<InstanceId>& instanceIds);
    void update(int kindIndex, const InstanceId& instanceId, const Json& entry);

private:
    std::array<List<FurnaceItem>, kindCount> itemsByKind_;
};

List<ItemStack> totalRewards(const List<FurnaceItem>& items, FurnaceMode mode);  // each thing once

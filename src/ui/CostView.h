#pragma once

#include "data/Item.h"
#include "data/ItemKind.h"
#include "data/Price.h"
#include "engine/List.h"
#include "engine/Palette.h"
#include "engine/Scope.h"

// The number of one item that a step takes, and how many the player has.
struct ItemCost : Item {
    static constexpr int goldId = int(Currency::Gold), silverId = int(Currency::Silver),
                         heroEssenceId = int(Currency::HeroEssence);

    // `reportedOwnedCount` is the number that the server sent. For money, `ownedCount` uses the player's current money
    // instead.
    long long neededCount = 0, reportedOwnedCount = 0;

    bool isGoldOrSilver() const { return kind == ItemKind::Prop && (id == goldId || id == silverId); }
    long long ownedCount() const;
    bool exceedsOwnedCount() const { return ownedCount() < neededCount; }
};

// Shows costs side by side, each with the owned and the needed number. A tap on an icon opens its item info. Layouts
// create it with <costs name="costs"/>.
class CostView : public Widget {
public:
    explicit CostView(float iconSize = 76);
    void setCosts(List<ItemCost> costs);

private:
    void refresh();
    void onSizeChanged() override { refresh(); }

    const float iconSize_;
    List<ItemCost> costs_;
};

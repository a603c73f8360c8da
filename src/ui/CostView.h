#pragma once

#include "data/Item.h"
#include "data/ItemKind.h"
#include "data/Price.h"
#include "engine/LayoutElement.h"
#include "engine/List.h"
#include "engine/Scope.h"

// What a step takes of one thing, and how much of it there is.
struct ItemCost : Item {
    static constexpr int goldId = int(Currency::Gold), silverId = int(Currency::Silver), soulsId = int(Currency::Souls);

    long long neededCount = 0, reportedCount = 0;  // how much there is, as the server said

    bool isMoney() const { return kind == ItemKind::Prop && (id == goldId || id == silverId); }
    long long ownedCount() const;  // money as it is now
    bool isInsufficient() const { return ownedCount() < neededCount; }
};

// What a step takes, side by side: how much there is of it, and how much is needed. Touching one tells all about it.
// Layouts have it as <costs name="costs"/>.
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

#pragma once

#include "data/OwnedItem.h"
#include "engine/List.h"

// Whether items that are part of an active fate come first. Lists from which the player chooses ignore fates.
enum class FatePriority { ActiveFatesFirst, Ignored };

// Items with a higher priority come first in lists: the player's character, then items in the line-up, then the best.
double sortPriority(const OwnedItem& item, FatePriority fatePriority = FatePriority::ActiveFatesFirst);
List<OwnedItem> sortedByPriority(List<OwnedItem> items, FatePriority fatePriority = FatePriority::ActiveFatesFirst);

// Keeps the order of a list while it is open, so that an item doesn't jump when the player improves it. New items come
// last.
class StableOrder {
public:
    List<OwnedItem> applyTo(List<OwnedItem> items);
    void reset() { order_.clear(); }

private:
    List<InstanceId> order_;
};

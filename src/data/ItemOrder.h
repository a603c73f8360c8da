#pragma once

#include "data/OwnedItem.h"
#include "engine/List.h"

// Whether an active fate moves a hero, pet or manual up among those that are as good otherwise.
enum class FatePriority { Counted, Ignored };

// Items with a higher priority come first in lists: the player's character, then items in the line-up, then the best.
// Among spirits, those that no hero wears come first.
double sortPriority(const OwnedItem& item, FatePriority fatePriority = FatePriority::Counted);
List<OwnedItem> sortedByPriority(List<OwnedItem> items, FatePriority fatePriority = FatePriority::Counted);

// Keeps the order of a list while it is open, so that an item doesn't jump when the player improves it. New items come
// last.
class StableOrder {
public:
    List<OwnedItem> applyTo(List<OwnedItem> items);
    void reset() { order_.clear(); }

private:
    List<InstanceId> order_;
};

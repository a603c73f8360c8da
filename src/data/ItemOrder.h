#pragma once

#include "data/OwnedItem.h"
#include "engine/List.h"

// How far ahead heroes, pets, equipment, costumes, books, manuals and spirits stand in lists. The own figure comes
// first, then what is in the line-up, then what is best. Lists to choose from leave the fates out.
enum class FateWeight { Counted, Ignored };
double sortWeight(const OwnedItem& item, FateWeight fateWeight = FateWeight::Counted);

List<OwnedItem> sortedBestFirst(List<OwnedItem> items, FateWeight fateWeight = FateWeight::Counted);  // best first

// A list that is open keeps the order it was opened with: who makes a thing better finds it where it was. New ones come
// last.
class StableOrder {
public:
    List<OwnedItem> applyTo(List<OwnedItem> items);
    void reset() { order_.clear(); }

private:
    List<InstanceId> order_;
};

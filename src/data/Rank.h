#pragma once

#include "data/Owned.h"
#include "engine/List.h"

// How far ahead heroes, pets, equipment, costumes, books, manuals and spirits stand in lists. The own figure comes
// first, then what is in the line-up, then what is best. Lists to choose from leave the fates out.
enum class Fates { Count, LeaveOut };
double rankOf(const Owned& thing, Fates fates = Fates::Count);

List<Owned> ranked(List<Owned> things, Fates fates = Fates::Count);  // best first

// A list that is open keeps the order it was opened with: who makes a thing better finds it where it was. New ones come
// last.
class SteadyOrder {
public:
    List<Owned> of(List<Owned> things);
    void forget() { order_.clear(); }

private:
    List<ObjectId> order_;
};

#pragma once
#include <functional>
#include <limits>
#include <string>

#include "data/Owned.h"
#include "engine/List.h"

// What is added by itself: plain things that nobody would miss, in their order, as long as there is a place, the
// experience is wanted and the silver lasts.
struct Filling {
    std::function<long long(const Owned&)> worth;  // the experience that it gives
    long long silverEach;                          // for a point of it
    std::string onlyPrecious;                      // said where nothing else is left
    long long wanted = std::numeric_limits<long long>::max();
};
List<ObjectId> filledUp(List<ObjectId> foods, const List<Owned>& from, const Filling& filling);

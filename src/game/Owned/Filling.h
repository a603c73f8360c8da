#pragma once
#include <functional>
#include <limits>
#include <string>

#include "data/Owned.h"
#include "engine/List.h"

// How free places for food are filled automatically: with plain things that nobody would miss, in the order of the
// list, until all places are taken or enough experience is gained. What the meal costs plays no part; that is shown
// with its preview.
struct Filling {
    std::function<long long(const Owned&)> worth;  // the experience that one thing gives
    std::string onlyPrecious;                      // said when nothing plain is left
    long long wanted = std::numeric_limits<long long>::max();
};
List<ObjectId> filledUp(List<ObjectId> foods, const List<Owned>& from, const Filling& filling);

#pragma once
#include <functional>
#include <limits>
#include <string>
#include <vector>

#include "data/Owned.h"

// What is added by itself: plain things that nobody has trained, in their order, as long as there is a place, the
// experience is wanted and the silver lasts.
struct Filling {
    std::function<long long(const Owned&)> worth;  // the experience that it gives
    long long silverEach;                          // for a point of it
    std::string onlyPrecious;                      // said where nothing else is left
    long long wanted = std::numeric_limits<long long>::max();
};
std::vector<ObjectId> filledUp(std::vector<ObjectId> foods, const std::vector<Owned>& from, const Filling& filling);

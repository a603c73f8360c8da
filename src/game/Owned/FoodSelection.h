#pragma once
#include <functional>
#include <limits>
#include <string>

#include "data/OwnedItem.h"
#include "engine/List.h"

// How free places for food are filled automatically: with plain things that nobody would miss, in the order of the
// list, until all places are taken or enough experience is gained. What the meal costs plays no part; that is shown
// with its preview.
struct FoodSelectionOptions {
    std::function<long long(const OwnedItem&)> experienceOf;  // the experience that one thing gives
    std::string nothingLeftMessage;                           // said when nothing plain is left
    long long neededExperience = std::numeric_limits<long long>::max();
};
List<InstanceId> autoSelectFood(List<InstanceId> chosenIds, const List<OwnedItem>& candidates,
                                const FoodSelectionOptions& options);

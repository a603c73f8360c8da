#pragma once
#include <functional>
#include <limits>
#include <string>

#include "data/OwnedItem.h"
#include "engine/List.h"

struct FoodSelectionOptions {
    std::function<long long(const OwnedItem&)> experienceOf;
    // This text appears if only valuable items are left.
    std::string noSpareFoodMessage;
    long long sufficientTotalExperience = std::numeric_limits<long long>::max();
};
// Fills the free food slots with plain items in the given order, until there is enough experience or all slots are
// taken. Items that the player would miss are never selected.
List<InstanceId> autoSelectSpareFood(List<InstanceId> chosenIds, const List<OwnedItem>& candidates,
                                     const FoodSelectionOptions& options);

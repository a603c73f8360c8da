/*
 * Tops up a choice of food in a single pass over the candidates; what was chosen before stays and
 * comes first.
 */
#include "game/Owned/FoodSelection.h"

#include <algorithm>

#include "data/TrainingProgress.h"
#include "game/Owned/Growth.h"
#include "ui/Toast.h"

List<InstanceId> autoSelectSpareFood(List<InstanceId> chosenIds, const List<OwnedItem>& candidates,
                                     const FoodSelectionOptions& options) {
    const auto isChosen = [&](const OwnedItem& candidate) {
        return std::ranges::count(chosenIds, candidate.instanceId) > 0;
    };
    long long gainedExperience = 0;
    // Earlier choices count towards the sufficient total, so nothing is added if they already
    // reach it.
    for (const OwnedItem& candidate : candidates)
        if (isChosen(candidate)) gainedExperience += options.experienceOf(candidate);
    for (const OwnedItem& candidate : candidates) {
        if (chosenIds.size() >= maxFoodCount || gainedExperience >= options.sufficientTotalExperience) break;
        // The check gets the growing list, so it also sees what this pass has picked.
        if (isChosen(candidate) || candidate.row()["autoadd"].toInt() != 1 ||
            isTrainedOrNeededForFate(candidate, chosenIds))
            continue;
        chosenIds.push_back(candidate.instanceId);
        gainedExperience += options.experienceOf(candidate);
    }
    if (chosenIds.empty()) showToast(options.noSpareFoodMessage);
    return chosenIds;
}

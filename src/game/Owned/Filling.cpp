/*
 * Adds foods in list order to those already chosen until the wanted gain or the permitted number
 * is reached.
 */
#include "game/Owned/Filling.h"

#include <algorithm>

#include "data/Training.h"
#include "game/Owned/Growth.h"
#include "ui/Toast.h"

List<ObjectId> filledUp(List<ObjectId> foods, const List<Owned>& from, const Filling& filling) {
    const auto isChosen = [&](const Owned& one) { return std::ranges::count(foods, one.object) > 0; };
    long long gained = 0;
    // Chosen foods count first: if they give 60 of 100 wanted, only 40 is still needed.
    for (const Owned& one : from)
        if (isChosen(one)) gained += filling.worth(one);
    for (const Owned& one : from) {
        // The gain is checked before each addition, so the last food may exceed the wanted amount.
        if (foods.size() >= mostFoods || gained >= filling.wanted) break;
        if (isChosen(one) || one.row()["autoadd"].toInt() != 1 || isMissed(one, foods)) continue;
        foods.push_back(one.object);
        gained += filling.worth(one);
    }
    if (foods.empty()) toast(filling.onlyPrecious);
    return foods;
}

#pragma once
#include <array>

#include "data/Owned.h"
#include "engine/List.h"

int firstLevel(BAG_TYPE bag);  // of what is new there

// What was put into a thing: classes, floors and refinements first, then levels, what it was taught, and experience.
using Training = std::array<long long, 4>;
Training trainingOf(const Owned& thing);

// What has more than some experience is never sold, fed or used up unless the player means it: he has picked it, or has
// read its name.
bool isTrained(const Owned& thing);

// The same goes for who completes an active fate of somebody in the line-up, as long as no other like him stays. Those
// in `gone` do not.
bool completesFate(const Owned& thing, const List<ObjectId>& gone = {});
bool isMissed(const Owned& thing, const List<ObjectId>& gone = {});  // for either reason

bool isNeeded(const Owned& thing);  // it fights, supports or is worn, or the player has locked it

// Every choice of what is sold, fed or smelted begins with these: servers take nothing that is needed.
List<Owned> spares(List<Owned> all);

// Where some of these are used up, the servers take them in this order: the least trained first, and none that is
// needed or grows itself.
List<Owned> sparesOf(const Thing& thing, const List<Owned>& all, const ObjectId& grows = {});

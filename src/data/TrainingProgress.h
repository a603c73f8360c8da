#pragma once
#include <array>

#include "data/OwnedItem.h"
#include "engine/List.h"

int initialLevel(BagKind bag);  // of what is new there

// What was put into a thing: classes, floors and refinements first, then levels, what it was taught, and experience.
using TrainingProgress = std::array<long long, 4>;
TrainingProgress trainingProgressOf(const OwnedItem& item);

// What has more than some experience is never sold, fed or used up unless the player means it: he has picked it, or has
// read its name.
bool isTrained(const OwnedItem& item);

// The same goes for who completes an active fate of somebody in the line-up, as long as no other like him stays. Those
// in `gone` do not.
bool completesActiveFate(const OwnedItem& item, const List<InstanceId>& removedInstanceIds = {});
bool wouldBeMissed(const OwnedItem& item, const List<InstanceId>& removedInstanceIds = {});  // for either reason

bool isInUse(const OwnedItem& item);  // it fights, supports or is worn, or the player has locked it

// Every choice of what is sold, fed or smelted begins with these: servers take nothing that is needed.
List<OwnedItem> itemsNotInUse(List<OwnedItem> items);

// Where some of these are used up, the servers take them in this order: the least trained first, and none that is
// needed or grows itself.
List<OwnedItem> unusedCopies(const Item& item, const List<OwnedItem>& ownItems,
                             const InstanceId& growingInstanceId = {});

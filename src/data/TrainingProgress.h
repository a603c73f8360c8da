#pragma once
#include <array>

#include "data/OwnedItem.h"
#include "engine/List.h"

// The level of new items in that bag.
int initialItemLevel(BagKind bag);

// What the player has invested in an item. To be compared in this order: steps (ranks, floors and refinements), levels,
// skill levels or reforged values, experience.
using TrainingProgress = std::array<long long, 4>;
TrainingProgress trainingProgressOf(const OwnedItem& item);

// The player must confirm, or choose by hand, before a trained item is sold, fed or used up. Experience alone does not
// count as training.
bool hasLevelUpsOrOtherTraining(const OwnedItem& item);

// Whether a hero in the line-up would lose a fate without this hero. That is not so if the player has another copy.
// `alsoRemovedInstanceIds` are heroes that are about to be used up as well.
bool isHeroNeededForActiveFate(const OwnedItem& item, const List<InstanceId>& alsoRemovedInstanceIds = {});

// Whether the item is trained or completes a fate.
bool isTrainedOrNeededForFate(const OwnedItem& item, const List<InstanceId>& alsoRemovedInstanceIds = {});

// Whether the item fights, supports, is worn or is locked. Servers refuse to sell, feed or melt such items.
bool isInUseOrLocked(const OwnedItem& item);
List<OwnedItem> itemsNotInUseOrLocked(List<OwnedItem> items);

// The copies of an item that an upgrade may use up, in the order in which the servers take them: the least trained
// first. The item that is upgraded is left out.
List<OwnedItem> expendableCopiesLeastTrainedFirst(const Item& item, const List<OwnedItem>& ownItems,
                                                  const InstanceId& excludedInstanceId = {});

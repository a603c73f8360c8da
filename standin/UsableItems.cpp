/*
 * Wraps the bag's records of one kind as OwnedItem, lets expendableCopiesLeastTrainedFirst choose
 * and order the copies, and returns their instance ids in that order.
 */
#include "standin/UsableItems.h"

#include "data/BagItem.h"
#include "data/TrainingProgress.h"

std::vector<Json> usableItems(const Account& account, ItemKind kind, int id, const Json& growingItem) {
    std::vector<OwnedItem> all;
    for (const Json& item : account.itemsIn(bagKindFor(kind))) all.emplace_back(kind, item);
    std::vector<Json> ids;
    for (const OwnedItem& one : expendableCopiesLeastTrainedFirst({.kind = kind, .id = id}, all, growingItem))
        ids.push_back(one.instanceId);
    return ids;
}

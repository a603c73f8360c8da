/*
 * Measures what a player has put into an owned item and uses that to decide which items may be
 * given away. `trainingProgressOf` reduces a record to four numbers; the trained check adds up the
 * first three, while the sort for upgrades compares all four in turn. Use and locks are judged
 * separately, from the item's own fields and its record.
 */
#include "data/TrainingProgress.h"

#include <algorithm>

#include "data/BagItem.h"
#include "data/Player.h"
#include "data/Tables.h"

int initialItemLevel(BagKind bag) {
    return bag == BagKind::Equipment || bag == BagKind::Spirit || bag == BagKind::Manual ? 0 : 1;
}

TrainingProgress trainingProgressOf(const OwnedItem& item) {
    // Floors 0 and 1 add nothing, while floor 3 adds 2.
    const long long floors = std::max(item.record["floor"].toInt() - 1, 0);
    const long long refinements = item.record["propsN"].toInt();
    long long taught = 0;
    for (const Json& skill : item.record["skillLevels"]) taught += std::max(skill.toInt() - 1, 0);
    if (item.kind == ItemKind::Equipment)
        for (const Json& bonus : item.record["props"]) taught += bonus["val"].toInt();
    // With an initial level of 1, level 5 counts as 4. The lower bound keeps a smaller level from
    // cancelling out other training in a sum.
    const int levels = std::max(item.level - initialItemLevel(bagKindFor(item.kind)), 0);
    return {item.rank + floors + refinements, levels, taught, item.experienceSinceLevelUp};
}

bool hasLevelUpsOrOtherTraining(const OwnedItem& item) {
    const auto [steps, levels, taught, exp] = trainingProgressOf(item);
    return steps + levels + taught > 0;
}

bool isHeroNeededForActiveFate(const OwnedItem& item, const List<InstanceId>& alsoRemovedInstanceIds) {
    if (item.kind != ItemKind::Hero) return false;
    const List<OwnedItem>& heroes = player().heroes().all();
    // Copies that are about to be used up do not count. Otherwise two copies given away together
    // would each pass as the spare of the other.
    const bool hasAnotherCopy = std::ranges::any_of(heroes, [&](const OwnedItem& hero) {
        return hero.id == item.id && hero.instanceId != item.instanceId &&
               !std::ranges::count(alsoRemovedInstanceIds, hero.instanceId);
    });
    const auto needsItem = [&](const Json& fateId) {
        constexpr int amongHeroes = 1;
        const Json fate = table("data_jiban_jiban").find(fateId);
        return fate["type"].toInt() == amongHeroes &&
               (fate["cond1"].toInt() == item.id || fate["cond2"].toInt() == item.id);
    };
    return !hasAnotherCopy && std::ranges::any_of(heroes, [&](const OwnedItem& hero) {
        return hero.lineUpSlotNumber > 0 && std::ranges::any_of(hero.record["relation"], needsItem);
    });
}

bool isTrainedOrNeededForFate(const OwnedItem& item, const List<InstanceId>& alsoRemovedInstanceIds) {
    return hasLevelUpsOrOtherTraining(item) || isHeroNeededForActiveFate(item, alsoRemovedInstanceIds);
}

bool isInUseOrLocked(const OwnedItem& item) {
    return item.lineUpSlotNumber > 0 || item.wearerCardId > 0 || item.isLockedByPlayer ||
           item.record["supportPos"].toInt() > 0 || item.record["battle"].listSize() > 0;
}

List<OwnedItem> itemsNotInUseOrLocked(List<OwnedItem> items) {
    std::erase_if(items, isInUseOrLocked);
    return items;
}

List<OwnedItem> expendableCopiesLeastTrainedFirst(const Item& item, const List<OwnedItem>& ownItems,
                                                  const InstanceId& excludedInstanceId) {
    List<OwnedItem> copies = itemsNotInUseOrLocked(ownItems);
    std::erase_if(copies,
                  [&](const OwnedItem& own) { return own.id != item.id || own.instanceId == excludedInstanceId; });
    // The arrays compare element by element, so {0, 9, 0, 0} comes before {1, 0, 0, 0}. Copies
    // with equal progress keep their order from `ownItems`.
    std::ranges::stable_sort(copies, {}, trainingProgressOf);
    return copies;
}

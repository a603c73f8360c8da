/*
 * Turns each owned item into one number and sorts lists by it, highest first. The terms of that
 * number differ so much in size that a strong criterion normally outweighs the weaker ones added
 * to it, so change their scales together. A separate class replays the order left by its previous
 * call until it is reset.
 */
#include "data/ItemOrder.h"

#include "data/FighterDefinition.h"

namespace {

// What each of these adds to the priority of a hero or pet.
constexpr double inLineUp = 4e6, activeFate = inLineUp / 10;
// An aptitude point is worth more than four ranks, and a rank about 143 levels: 2667 against 571
// against 4. An active fate equals 150 aptitude points.
constexpr double perAptitude = inLineUp / 1500, perRank = inLineUp / 7000, perLevel = 4;

double fighterPriority(const OwnedItem& fighter, double aptitude, bool hasFate) {
    return inLineUp * (fighter.lineUpSlotNumber > 0) + activeFate * hasFate + perAptitude * aptitude +
           perRank * fighter.rank + perLevel * fighter.level + fighter.id / 1e5;
}

}  // namespace

double sortPriority(const OwnedItem& item, FatePriority fatePriority) {
    const bool countsFates = fatePriority == FatePriority::Counted;
    const bool hasFate = countsFates && item.record["relation"].listSize() > 0;
    switch (item.kind) {
        case ItemKind::Hero:
            return 1e9 * item.isAnyPlayersCharacter() +
                   fighterPriority(item, FighterDefinition(item.id, item.rank).valueAtRank("arr_zizhi").toDouble(),
                                   hasFate);
        case ItemKind::Pet:
            return fighterPriority(item, item.row()["arr_zizhi"].toDouble(),
                                   countsFates && item.record["fateState"].toInt() == 1);
        case ItemKind::Manual:
            // Level counts more than quality here: a level adds 40,000, a step of quality about
            // 26,667.
            return 10 * (inLineUp * (item.lineUpSlotNumber > 0) + activeFate * hasFate + perAptitude * item.quality()) +
                   4e4 * item.level + item.id;
        case ItemKind::Costume:
            // Subtracting puts the lowest order number first.
            return 1e8 * (item.lineUpSlotNumber > 0) - item.row()["order"].toDouble();
        case ItemKind::Book:
            return 1e8 * (item.wearerCardId > 0) + item.quality();
        case ItemKind::Spirit:  // Spirits that no hero wears come first.
            return 1e8 * (item.wearerCardId == 0) + 1e5 * item.quality() + item.level;
        default:
            return 1e8 * (item.lineUpSlotNumber > 0) + 1e5 * item.row()["equip_level"].toDouble() + 100. * item.level +
                   item.id / 1e4;
    }
}

List<OwnedItem> sortedByPriority(List<OwnedItem> items, FatePriority fatePriority) {
    std::ranges::stable_sort(items, std::greater(),
                             [=](const OwnedItem& item) { return sortPriority(item, fatePriority); });
    return items;
}

List<OwnedItem> StableOrder::applyTo(List<OwnedItem> items) {
    // New items are not found, which yields the end position, so they sort last and keep their
    // incoming sequence.
    if (!order_.empty())
        std::ranges::stable_sort(items, {},
                                 [this](const OwnedItem& item) { return std::ranges::find(order_, item.instanceId); });
    // Rebuilding forgets items that are gone; one that returns later counts as new.
    order_.clear();
    for (const OwnedItem& item : items) order_.push_back(item.instanceId);
    return items;
}

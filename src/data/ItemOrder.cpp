#include "data/ItemOrder.h"

#include "data/FighterData.h"

namespace {

// Being placed counts as much as 1500 points of aptitude, an active fate a tenth of that.
constexpr double placed = 4e6, fated = placed / 10, aptitude = placed / 1500, advanced = placed / 7000, level = 4;

double rankOfFighter(const OwnedItem& thing, double points, bool hasFate) {
    return placed * (thing.lineUpSlot > 0) + fated * hasFate + aptitude * points + advanced * thing.rank +
           level * thing.level + thing.id / 1e5;
}

}  // namespace

double sortWeight(const OwnedItem& item, FateWeight fateWeight) {
    const bool counts = fateWeight == FateWeight::Counted, related = counts && item.record["relation"].size() > 0;
    switch (item.kind) {
        case ItemKind::Hero: {
            return 1e9 * item.isPlayerCharacter() +
                   rankOfFighter(item, FighterData(item.id, item.rank).valueAtRank("arr_zizhi").toDouble(), related);
        }
        case ItemKind::Pet:
            return rankOfFighter(item, item.row()["arr_zizhi"].toDouble(),
                                 counts && item.record["fateState"].toInt() == 1);
        case ItemKind::Manual:  // ten times the same, but the level counts for more
            return 10 * (placed * (item.lineUpSlot > 0) + fated * related + aptitude * item.quality()) +
                   4e4 * item.level + item.id;
        case ItemKind::Costume:
            return 1e8 * (item.lineUpSlot > 0) - item.row()["order"].toDouble();
        case ItemKind::Book:
            return 1e8 * (item.wearerCardId > 0) + item.quality();
        case ItemKind::Spirit:  // those that are free come first
            return 1e8 * (item.wearerCardId == 0) + 1e5 * item.quality() + item.level;
        default:
            return 1e8 * (item.lineUpSlot > 0) + 1e5 * item.row()["equip_level"].toDouble() + 100. * item.level +
                   item.id / 1e4;
    }
}

List<OwnedItem> sortedBestFirst(List<OwnedItem> items, FateWeight fateWeight) {
    std::ranges::stable_sort(items, std::greater(),
                             [=](const OwnedItem& thing) { return sortWeight(thing, fateWeight); });
    return items;
}

List<OwnedItem> StableOrder::applyTo(List<OwnedItem> items) {
    if (!order_.empty())
        std::ranges::stable_sort(
            items, {}, [this](const OwnedItem& thing) { return std::ranges::find(order_, thing.instanceId); });
    order_.clear();
    for (const OwnedItem& thing : items) order_.push_back(thing.instanceId);
    return items;
}

/*
 * Holds the server's lists of items for the furnace and derives from them what can be shown,
 * chosen and gained. Every entry is built from its JSON record, which stays with the item and is
 * read again for permissions, costs and rewards. A load fills and sorts the six lists, after which
 * items are removed or updated by instance id. Kind indices are used unchecked, so callers must
 * pass 0 to 5.
 */
#include "game/Furnace/FurnaceCandidates.h"

#include "data/FighterDefinition.h"
#include "data/Player.h"
#include "data/TrainingProgress.h"

namespace {

// Sorts the least valuable items first. Unranked heroes are compared by level, id and talent, the highest sum first.
bool isLessValuable(const FurnaceItem& a, const FurnaceItem& b) {
    if (a.qualityOverride != b.qualityOverride) return a.qualityOverride < b.qualityOverride;
    // Level decides between items that aren't heroes and between heroes of the same rank above 0.
    // Two unranked heroes go on to the sum below.
    if (a.kind != ItemKind::Hero || (a.rank > 0 && a.rank == b.rank)) return a.level < b.level;
    if (a.rank > 0 || b.rank > 0) return a.rank < b.rank;
    const auto worth = [](const FurnaceItem& hero) {
        return hero.level + hero.id + FighterDefinition(hero.id)["arr_zizhi"][0].toInt();
    };
    return worth(a) > worth(b);
}

}  // namespace

FurnaceItem::FurnaceItem(ItemKind itemKind, const Json& entry) : OwnedItem(itemKind, entry) {
    instanceId = entry["id"];
    // The quality of a manual is taken from its table row and not from the entry. Sorting and the
    // star limit both read this field, so it must be set here.
    if (itemKind == ItemKind::Manual) qualityOverride = row()["quality"].toInt();
}

List<ItemStack> FurnaceItem::rewards(FurnaceMode mode) const {
    return itemStacksFrom(record[mode == FurnaceMode::Melt ? "rtn" : "rtnReborn"]);
}

bool FurnaceItem::isHighQualityOrRanked() const {
    // A hero with 3 stars already counts as high quality, while an equipment item with 4 stars and
    // rank 0 does not.
    const int minStars = kind == ItemKind::Hero ? 3 : 5;
    return qualityOverride >= minStars || rank > 0;
}

OwnedItem FurnaceItem::completeOwnedItem() const {
    const CheckedPointer<const OwnedItems> all = player().ownedItems(kind);
    const CheckedPointer<const OwnedItem> known = all ? all->find(instanceId) : nullptr;
    return known ? *known : *this;
}

void FurnaceCandidates::load(const Json& reply) {
    for (int kind = 0; kind < itemKindCount; ++kind) {
        auto& items = itemsByKind_[std::size_t(kind)];
        // Clearing first makes a repeated load replace the old items instead of adding to them.
        items.clear();
        for (const Json& entry : reply[std::to_string(kind + 1)])
            items.emplace_back(itemKinds[std::size_t(kind)], entry);
        if (itemKinds[std::size_t(kind)] != ItemKind::Costume) std::ranges::stable_sort(items, isLessValuable);
    }
}

List<FurnaceItem> FurnaceCandidates::ofKind(int kindIndex, FurnaceMode mode) const {
    List<FurnaceItem> items = itemsByKind_[std::size_t(kindIndex)];
    std::erase_if(items, [=](const FurnaceItem& item) { return !item.isAllowed(mode); });
    return items;
}

List<FurnaceItem> FurnaceCandidates::quickAddCandidates(int kindIndex) const {
    const List<FurnaceItem> all = ofKind(kindIndex, FurnaceMode::Melt);
    List<FurnaceItem> items;
    List<InstanceId> chosenIds;
    const bool heroes = itemKinds[std::size_t(kindIndex)] == ItemKind::Hero;
    for (const FurnaceItem& item : all) {
        // The test gets the complete item, because the furnace's record alone could make a trained
        // item look untrained. It also gets the ids chosen so far, so cheaper items, which come
        // first in sorted lists, are considered before dearer ones.
        if (item.isHighQualityOrRanked() || isTrainedOrNeededForFate(item.completeOwnedItem(), chosenIds)) continue;
        // Heroes also need the value 1 under "autoadd" in their table row.
        if (heroes && item.row()["autoadd"].toInt() != 1) continue;
        items.push_back(item);
        chosenIds.push_back(item.instanceId);
    }
    return items.empty() && !heroes ? all : items;
}

void FurnaceCandidates::remove(int kindIndex, const List<InstanceId>& instanceIds) {
    std::erase_if(itemsByKind_[std::size_t(kindIndex)],
                  [&](const FurnaceItem& item) { return std::ranges::count(instanceIds, item.instanceId) > 0; });
}

void FurnaceCandidates::update(int kindIndex, const InstanceId& instanceId, const Json& changedValues) {
    // The old record is the base, so values that the server did not send again are kept.
    for (FurnaceItem& item : itemsByKind_[std::size_t(kindIndex)])
        if (item.instanceId == instanceId) item = FurnaceItem(item.kind, item.record.with(changedValues.entries()));
}

List<ItemStack> totalRewards(const List<FurnaceItem>& items, FurnaceMode mode) {
    List<ItemStack> all;
    for (const FurnaceItem& item : items) std::ranges::copy(item.rewards(mode), std::back_inserter(all));
    List<ItemStack> merged = mergedStacks(all);
    // Sorting after merging groups the stacks by kind, and stability keeps the merged order within
    // a kind.
    std::ranges::stable_sort(merged, {}, &ItemStack::kind);
    return merged;
}

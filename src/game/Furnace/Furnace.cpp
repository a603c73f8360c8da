/*
 * Keeps what the server lets the player melt or rebirth, as one list per kind, and answers which
 * of it can be used in a given mode. Loading replaces and sorts the lists, and the queries return
 * filtered copies, so removing or updating an entry later does not change a list already handed
 * out. The automatic choice relies on the sorted order, since it walks from the least valuable
 * thing upwards and takes its earlier picks into account.
 */
#include "game/Furnace/Furnace.h"

#include "data/FighterData.h"
#include "data/Player.h"
#include "data/TrainingProgress.h"

namespace {

// Sorts the least valuable items first. Unranked heroes are compared by level, id and talent, the highest sum first.
bool isLess(const FurnaceItem& a, const FurnaceItem& b) {
    if (a.qualityOverride != b.qualityOverride) return a.qualityOverride < b.qualityOverride;
    if (a.kind != ItemKind::Hero || (a.rank > 0 && a.rank == b.rank)) return a.level < b.level;
    // Equal ranks above 0 were settled by level in the line before, so the ranks differ here and
    // an unranked hero comes before a ranked one.
    if (a.rank > 0 || b.rank > 0) return a.rank < b.rank;
    const auto worth = [](const FurnaceItem& hero) {
        return hero.level + hero.id + FighterData(hero.id)["arr_zizhi"][0].toInt();
    };
    // The comparison is turned round: level 1, id 40 and talent 12 give 53, which sorts before a
    // hero with 43.
    return worth(a) > worth(b);
}

}  // namespace

FurnaceItem::FurnaceItem(ItemKind which, const Json& entry) : OwnedItem(which, entry) {
    instanceId = entry["id"];
    if (which == ItemKind::Manual) qualityOverride = row()["quality"].toInt();
}

List<ItemStack> FurnaceItem::rewards(FurnaceMode mode) const {
    return itemStacksFrom(record[mode == FurnaceMode::Melt ? "rtn" : "rtnReborn"]);
}

bool FurnaceItem::needsConfirmation() const {
    const int fewestStars = kind == ItemKind::Hero ? 3 : 5;
    return qualityOverride >= fewestStars || rank > 0;
}

OwnedItem FurnaceItem::ownedItem() const {
    const CheckedPointer<const OwnedItems> all = player().ownedItems(kind);
    const CheckedPointer<const OwnedItem> own = all ? all->find(instanceId) : nullptr;
    // When the player's lists don't have the thing, the result is a copy of the OwnedItem part of
    // this record.
    return own ? *own : *this;
}

void Furnace::load(const Json& reply) {
    for (int kind = 0; kind < kindCount; ++kind) {
        auto& things = itemsByKind_[std::size_t(kind)];
        things.clear();
        // The reply numbers the kinds from 1, so index 0, the heroes, is read from key "1".
        for (const Json& entry : reply[std::to_string(kind + 1)])
            things.emplace_back(itemKinds[std::size_t(kind)], entry);
        // Costumes keep the order in which the server sent them.
        if (itemKinds[std::size_t(kind)] != ItemKind::Costume) std::ranges::stable_sort(things, isLess);
    }
}

List<FurnaceItem> Furnace::candidates(int kindIndex, FurnaceMode mode) const {
    List<FurnaceItem> things = itemsByKind_[std::size_t(kindIndex)];
    std::erase_if(things, [=](const FurnaceItem& thing) { return !thing.isAllowed(mode); });
    return things;
}

List<FurnaceItem> Furnace::autoChoice(int kindIndex) const {
    const List<FurnaceItem> all = candidates(kindIndex, FurnaceMode::Melt);
    List<FurnaceItem> things;
    List<InstanceId> gone;
    const bool heroes = itemKinds[std::size_t(kindIndex)] == ItemKind::Hero;
    for (const FurnaceItem& thing : all) {
        // The ids picked so far are passed along, so each decision depends on the picks before it
        // and on the order of the list.
        if (thing.needsConfirmation() || wouldBeMissed(thing.ownedItem(), gone)) continue;
        if (heroes && thing.row()["autoadd"].toInt() != 1) continue;
        things.push_back(thing);
        gone.push_back(thing.instanceId);
    }
    // If no pick is left, other kinds fall back to everything that may be melted, but heroes give
    // an empty list.
    return things.empty() && !heroes ? all : things;
}

void Furnace::remove(int kindIndex, const List<InstanceId>& instanceIds) {
    std::erase_if(itemsByKind_[std::size_t(kindIndex)],
                  [&](const FurnaceItem& thing) { return std::ranges::count(instanceIds, thing.instanceId) > 0; });
}

void Furnace::update(int kindIndex, const InstanceId& instanceId, const Json& entry) {
    // The new values are laid over the old record and the item is built anew, so fields derived in
    // the constructor follow. It keeps its place, as the list is not sorted again.
    for (FurnaceItem& thing : itemsByKind_[std::size_t(kindIndex)])
        if (thing.instanceId == instanceId) thing = FurnaceItem(thing.kind, thing.record.with(entry.entries()));
}

List<ItemStack> totalRewards(const List<FurnaceItem>& items, FurnaceMode mode) {
    List<ItemStack> all;
    for (const FurnaceItem& thing : items) std::ranges::copy(thing.rewards(mode), std::back_inserter(all));
    List<ItemStack> sum = mergedStacks(all);
    std::ranges::stable_sort(sum, {}, &ItemStack::kind);
    return sum;
}

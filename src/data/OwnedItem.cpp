/*
 * Builds items from server records and maintains the list of each kind as replies arrive. The
 * record is the source of the other fields: a change is merged into it and the item is constructed
 * again, so derived values such as the fitting slot follow by themselves. Replies pass a freshness
 * check first, and what an outdated one may still do differs between loading, updating, removing
 * and assigning slots. Property texts are computed from the record or the tables when they are
 * asked for.
 */
#include "data/OwnedItem.h"

#include <set>

#include "data/Manual.h"
#include "data/Property.h"
#include "data/Tables.h"

namespace {

// The key of the id differs for manuals, and in replies about line-ups.
InstanceId instanceIdIn(ItemKind kind, const Json& record) {
    // Takes the first key that exists. Only manuals look at "id" first; other kinds test "_id"
    // twice, with the same result.
    for (const char* key : {kind == ItemKind::Manual ? "id" : "_id", "_id", "objId"})
        if (record.has(key)) return record[key];
    // A record without a known key gets an empty id.
    return {};
}

// Adds the properties of a spirit, which the servers leave out for the spirits of other players.
Json withSpiritProperties(const Item& spirit, const Json& record, int level) {
    List<Json> values;
    // The entries have the form of the server's own "props", which propertyTexts reads without
    // knowing where they came from.
    for (const auto& [property, value] : itemTablePropertiesAt(spirit, level))
        values.push_back(Json::object({{"idx", property}, {"val", value}}));
    return record.with({{"props", values}});
}

}  // namespace

List<std::pair<int, double>> itemTablePropertiesAt(const Item& item, int level) {
    constexpr int firstGrowing = 3;  // The first three properties of a costume don't rise with its level.
    const Json row = table("data_item_item").find(item.id);
    List<std::pair<int, double>> all;
    // The length of arr_nature decides how many properties there are; the other two columns are
    // read at the same index. A base of 40 with an addition of 3 gives 70 at level 10.
    for (int i = 0; i < int(row["arr_nature"].listSize()); ++i) {
        const bool grows = item.kind != ItemKind::Costume || i >= firstGrowing;
        const double gain = grows ? row["arr_addition"][i].toDouble() : 0;
        all.emplace_back(row["arr_nature"][i].toInt(), row["arr_value"][i].toDouble() + gain * level);
    }
    return all;
}

// The steps depend on each other: the id's key depends on the kind, the slot lookup on id and
// kind, and the spirit's properties on id, kind and level.
OwnedItem::OwnedItem(ItemKind itemKind, const Json& serverRecord) : record(serverRecord) {
    kind = itemKind;
    id = record["resId"].toInt();
    qualityOverride = record["star"].toInt();
    // Values outside of the range are moved to its ends: -1 becomes 0 and 1200 becomes 999.
    rank = std::clamp(record["cls"].toInt(), 0, 999);
    instanceId = instanceIdIn(kind, record);
    level = std::clamp(record["level"].toInt(), 0, 9999);
    experienceSinceLevelUp = record["curExp"].toInt();
    lineUpSlotNumber = record["pos"].toInt();
    wornOrFittingSlotNumber = record["subpos"].toInt();
    // Unworn equipment and books may come without a slot; the item table then says where they fit.
    if (wornOrFittingSlotNumber == 0 && (kind == ItemKind::Equipment || kind == ItemKind::Book))
        wornOrFittingSlotNumber = table("data_item_item").find(id)["pos"].toInt();
    wearerCardId = record["cid"].toInt();
    isLockedByPlayer = record["lock"].toInt() == 1;
    // Properties in the record take precedence, since the server's values may differ from those in
    // the table.
    if (kind == ItemKind::Spirit && !record.has("props")) record = withSpiritProperties(*this, record, level);
}

int OwnedItem::completedRefiningCycles() const {
    // Each entry of arr_nature2 is one step of a cycle. With 4 steps, 11 steps done are 2 cycles,
    // and the 3 left over don't count. An empty list gives 0 and avoids dividing by zero.
    const int steps = int(table("data_refine_refine").find(id)["arr_nature2"].listSize());
    return steps > 0 ? record["propsN"].toInt() / steps : 0;
}

List<std::string> OwnedItem::propertyTexts() const {
    List<std::string> all;
    // Reforged values of a base property are included in the base value, so each property is listed once.
    std::set<int> listed;
    const auto add = [&](int property, double value) {
        // The order of the two tests matters: a value of zero is not listed, and also doesn't
        // block a later positive value of the same property.
        if (value > 0 && listed.insert(property).second) all.push_back(propertyText(property, value));
    };
    if (kind == ItemKind::Manual) {
        for (const auto& [property, value] : manualProperties(id, std::max(record["floor"].toInt(), 1), level))
            add(property, value);
        return all;
    }
    if (kind == ItemKind::Costume) {
        for (const auto& [property, value] : itemTablePropertiesAt(*this, level)) add(property, value);
        return all;
    }
    const bool isBook = kind == ItemKind::Book;
    // "baseRate" replaces "base" where a record has it; the two are not added up.
    const Json base = record[record.has("baseRate") ? "baseRate" : "base"];
    // The index in the list selects the property id, so extra values without an id are ignored.
    // Index 4 is 77 for both kinds.
    for (int i = 0; i < int(std::min(base.listSize(), std::size(bookBasePropertyIds))); ++i)
        add((isBook ? bookBasePropertyIds : equipmentBasePropertyIds)[i], base[i].toDouble());
    // Must come after the base values, because the first value of a property is the one that is
    // listed.
    for (const Json& property : record["props"]) add(property["idx"].toInt(), property["val"].toDouble());
    return all;
}

void OwnedItems::load(const Json& records) {
    // An outdated reply must return before the list is cleared, or the newer items would be lost.
    if (!acceptNewerFullUpdate()) return;
    all_.clear();
    for (const Json& record : records) all_.emplace_back(kind_, record);
}

// A reply that is older than the known data may add new items, but must not change known ones.
void OwnedItems::addOrUpdate(const Json& records) {
    const bool isNewest = acceptNewerPartialUpdate();
    for (const Json& record : records) {
        const auto known = std::ranges::find(all_, instanceIdIn(kind_, record), &OwnedItem::instanceId);
        const bool isNew = known == all_.end();
        // The two cases have different conditions. A new item needs "resId", however old the reply
        // is, since the record must say what the item is. A known item is changed only by the
        // newest reply.
        if (isNew ? !record.has("resId") : !isNewest) continue;
        if (isNew)
            all_.emplace_back(kind_, record);
        else
            *known = OwnedItem(kind_, known->record.with(record.entries()));
    }
}

void OwnedItems::remove(const Json& instanceIds) {
    // The result is not used: the items are removed whatever the age of the reply. Ids that aren't
    // in the list have no effect.
    acceptNewerPartialUpdate();
    for (const Json& id : instanceIds)
        std::erase_if(all_, [&](const OwnedItem& item) { return item.instanceId == InstanceId(id); });
}

void OwnedItems::setWornItems(const List<SlotAssignment>& wornItems) {
    if (!acceptNewerPartialUpdate()) return;
    // Such items keep their slot number when nobody wears them, because it also tells where they
    // fit. Other kinds return to 0.
    const bool hasFixedSlot = kind_ == ItemKind::Equipment || kind_ == ItemKind::Book || kind_ == ItemKind::Costume;
    for (OwnedItem& item : all_) {
        const auto worn = std::ranges::find(wornItems, item.instanceId, &SlotAssignment::instanceId);
        const SlotAssignment now =
            worn == wornItems.end()
                ? SlotAssignment{item.instanceId, 0, hasFixedSlot ? item.wornOrFittingSlotNumber : 0, 0}
                : *worn;
        // An item whose assignment is the same is left alone, which saves building it again.
        if (item.lineUpSlotNumber == now.lineUpSlotNumber && item.wornOrFittingSlotNumber == now.slotNumberOnHero &&
            item.wearerCardId == now.wearerCardId)
            continue;
        // Going through the record keeps "pos", "subpos" and "cid" in agreement with the fields,
        // so a later partial record is merged with the current assignment.
        item = OwnedItem(
            kind_, item.record.with(
                       {{"pos", now.lineUpSlotNumber}, {"subpos", now.slotNumberOnHero}, {"cid", now.wearerCardId}}));
    }
}

CheckedPointer<const OwnedItem> OwnedItems::inSlot(int lineUpSlotNumber) const {
    // Items outside of the line-up all have 0, so a search for it would return an arbitrary one of
    // them.
    if (lineUpSlotNumber == 0) return nullptr;
    const auto found = std::ranges::find(all_, lineUpSlotNumber, &OwnedItem::lineUpSlotNumber);
    return found == all_.end() ? nullptr : &*found;
}

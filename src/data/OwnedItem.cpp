#include "data/OwnedItem.h"

#include <set>

#include "data/Manual.h"
#include "data/Property.h"
#include "data/Tables.h"

namespace {

// Manuals are called otherwise than all the rest, and line-ups call everything in a third way.
InstanceId objectOf(ItemKind kind, const Json& record) {
    for (const char* key : {kind == ItemKind::Manual ? "id" : "_id", "_id", "objId"})
        if (record.has(key)) return record[key];
    return {};
}

// Where somebody else wears them, spirits are told without what they give.
Json withValues(const Item& spirit, const Json& record, int level) {
    List<Json> values;
    for (const auto& [property, value] : propertyValuesAt(spirit, level))
        values.push_back(Json::object({{"idx", property}, {"val", value}}));
    return record.with({{"props", values}});
}

}  // namespace

List<std::pair<int, double>> propertyValuesAt(const Item& item, int level) {
    constexpr int firstThatGrows = 3;  // of a costume's properties; the others stay as they are
    const Json row = table("data_item_item").find(item.id);
    List<std::pair<int, double>> all;
    for (int i = 0; i < int(row["arr_nature"].size()); ++i) {
        const bool grows = item.kind != ItemKind::Costume || i >= firstThatGrows;
        const double gain = grows ? row["arr_addition"][i].toDouble() : 0;
        all.emplace_back(row["arr_nature"][i].toInt(), row["arr_value"][i].toDouble() + gain * level);
    }
    return all;
}

OwnedItem::OwnedItem(ItemKind itemKind, const Json& serverRecord) : record(serverRecord) {
    kind = itemKind;
    id = record["resId"].toInt();
    qualityOverride = record["star"].toInt();
    rank = std::clamp(record["cls"].toInt(), 0, 999);
    instanceId = objectOf(kind, record);
    level = std::clamp(record["level"].toInt(), 0, 9999);
    experience = record["curExp"].toInt();
    lineUpSlot = record["pos"].toInt();
    equipmentSlot = record["subpos"].toInt();
    if (equipmentSlot == 0 && (kind == ItemKind::Equipment || kind == ItemKind::Book))
        equipmentSlot = table("data_item_item").find(id)["pos"].toInt();
    wearerCardId = record["cid"].toInt();
    isLocked = record["lock"].toInt() == 1;
    if (kind == ItemKind::Spirit && !record.has("props")) record = withValues(*this, record, level);
}

int OwnedItem::refinementCount() const {
    const int steps = int(table("data_refine_refine").find(id)["arr_nature2"].size());
    return steps > 0 ? record["propsN"].toInt() / steps : 0;
}

List<std::string> OwnedItem::propertyTexts() const {
    List<std::string> all;
    std::set<int> told;  // what reforging adds to a value of its own stands in that
    const auto add = [&](int property, double value) {
        if (value > 0 && told.insert(property).second) all.push_back(propertyText(property, value));
    };
    if (kind == ItemKind::Manual) {
        for (const auto& [property, value] : manualProperties(id, std::max(record["floor"].toInt(), 1), level))
            add(property, value);
        return all;
    }
    if (kind == ItemKind::Costume) {
        for (const auto& [property, value] : propertyValuesAt(*this, level)) add(property, value);
        return all;
    }
    const bool isBook = kind == ItemKind::Book;
    const Json base = record[record.has("baseRate") ? "baseRate" : "base"];
    for (int i = 0; i < int(std::min(base.size(), std::size(bookBasePropertyIds))); ++i)
        add((isBook ? bookBasePropertyIds : equipmentBasePropertyIds)[i], base[i].toDouble());
    for (const Json& property : record["props"]) add(property["idx"].toInt(), property["val"].toDouble());
    return all;
}

void OwnedItems::load(const Json& records) {
    if (!acceptFullUpdate()) return;
    all_.clear();
    for (const Json& record : records) all_.emplace_back(kind_, record);
}

// An older answer may bring something new, but knows no better what has become of the others.
void OwnedItems::update(const Json& records) {
    const bool newest = acceptPartialUpdate();
    for (const Json& record : records) {
        const auto known = std::ranges::find(all_, objectOf(kind_, record), &OwnedItem::instanceId);
        const bool isNew = known == all_.end();
        if (!newest && !(isNew && record.has("resId"))) continue;
        if (isNew)
            all_.emplace_back(kind_, record);
        else
            *known = OwnedItem(kind_, known->record.with(record.entries()));
    }
}

void OwnedItems::remove(const Json& instanceIds) {
    acceptPartialUpdate();
    for (const Json& object : instanceIds)
        std::erase_if(all_, [id = InstanceId(object)](const OwnedItem& thing) { return thing.instanceId == id; });
}

void OwnedItems::setWornItems(const List<WornItem>& wornItems) {
    if (!acceptPartialUpdate()) return;
    const bool fitsOneSlot = kind_ == ItemKind::Equipment || kind_ == ItemKind::Book || kind_ == ItemKind::Costume;
    for (OwnedItem& thing : all_) {
        const auto worn = std::ranges::find(wornItems, thing.instanceId, &WornItem::instanceId);
        const WornItem now =
            worn == wornItems.end() ? WornItem{thing.instanceId, 0, fitsOneSlot ? thing.equipmentSlot : 0, 0} : *worn;
        if (thing.lineUpSlot == now.lineUpSlot && thing.equipmentSlot == now.equipmentSlot &&
            thing.wearerCardId == now.wearerCardId)
            continue;
        thing = OwnedItem(
            kind_,
            thing.record.with({{"pos", now.lineUpSlot}, {"subpos", now.equipmentSlot}, {"cid", now.wearerCardId}}));
    }
}

CheckedPointer<const OwnedItem> OwnedItems::inSlot(int lineUpSlot, int equipmentSlot) const {
    const auto thing = std::ranges::find_if(all_, [=](const OwnedItem& one) {
        return one.lineUpSlot == lineUpSlot && (equipmentSlot == 0 || one.equipmentSlot == equipmentSlot);
    });
    return lineUpSlot == 0 || thing == all_.end() ? nullptr : &*thing;
}

/*
 * Turns the server's records of the player's things into typed objects and keeps each kind's list
 * in step with later replies. The constructor derives the fields from the record, so a change is
 * merged into the record and the thing is built again from it, which keeps both in agreement.
 * Whether a reply counts is decided by the freshness checks inherited by the list: a whole list
 * needs acceptWhole, partial changes go through acceptPart. The display texts are worked out from
 * the record and the tables on demand.
 */
#include "data/Owned.h"

#include <set>

#include "data/Manual.h"
#include "data/Property.h"
#include "data/Tables.h"

namespace {

// Manuals are called otherwise than all the rest, and line-ups call everything in a third way.
ObjectId objectOf(ITEM_TYPE kind, const Value& record) {
    // The first key that the record has wins. Manuals try "id" before "_id"; for the other kinds
    // the first two keys are the same, which does no harm.
    for (const char* key : {kind == ITEM_TYPE::cheats ? "id" : "_id", "_id", "objId"})
        if (record.has(key)) return record[key];
    return {};
}

// Where somebody else wears them, spirits are told without what they give.
Value withValues(const Thing& spirit, const Value& record, int level) {
    List<Value> values;
    // Uses the same "idx" and "val" keys as the server, so that properties() can read both alike.
    for (const auto& [property, value] : valuesAt(spirit, level))
        values.push_back(Value::object({{"idx", property}, {"val", value}}));
    return record.with({{"props", values}});
}

}  // namespace

List<std::pair<int, double>> valuesAt(const Thing& thing, int level) {
    constexpr int firstThatGrows = 3;  // of a costume's properties; the others stay as they are
    const Value row = table("data_item_item").find(thing.id);
    List<std::pair<int, double>> all;
    for (int i = 0; i < int(row["arr_nature"].size()); ++i) {
        // With a value of 100, an addition of 5 and level 10, a property that grows gives 150.
        // Among a costume's first three it stays at 100.
        const bool grows = thing.kind != ITEM_TYPE::shizhuang || i >= firstThatGrows;
        const double gain = grows ? row["arr_addition"][i].toDouble() : 0;
        all.emplace_back(row["arr_nature"][i].toInt(), row["arr_value"][i].toDouble() + gain * level);
    }
    return all;
}

Owned::Owned(ITEM_TYPE which, const Value& from) : record(from) {
    kind = which;
    id = record["resId"].toInt();
    star = record["star"].toInt();
    cls = std::clamp(record["cls"].toInt(), 0, 999);
    // Needs the kind, which decides the key of the id. In the same way the table lookup below
    // needs the id, and withValues needs id, kind and level, so the order of these lines matters.
    object = objectOf(kind, record);
    level = std::clamp(record["level"].toInt(), 0, 9999);
    exp = record["curExp"].toInt();
    place = record["pos"].toInt();
    slot = record["subpos"].toInt();
    // A slot of 0 would hide where equipment or a book fits, so the item table fills it in. A slot
    // that the server names is kept.
    if (slot == 0 && (kind == ITEM_TYPE::zhuangbei || kind == ITEM_TYPE::wuxue))
        slot = table("data_item_item").find(id)["pos"].toInt();
    wearer = record["cid"].toInt();
    locked = record["lock"].toInt() == 1;
    if (kind == ITEM_TYPE::zhenqi && !record.has("props")) record = withValues(*this, record, level);
}

int Owned::refined() const {
    // One round of refining has as many steps as the row has entries. With 5 steps, a propsN of 13
    // means 2 full rounds; without a row for the book the answer is 0 instead of a division by
    // zero.
    const int steps = int(table("data_refine_refine").find(id)["arr_nature2"].size());
    return steps > 0 ? record["propsN"].toInt() / steps : 0;
}

List<std::string> Owned::properties() const {
    List<std::string> all;
    std::set<int> told;  // what reforging adds to a value of its own stands in that
    const auto add = [&](int property, double value) {
        // The value is tested first, so a zero doesn't use up its property: a later positive value
        // can still be shown.
        if (value > 0 && told.insert(property).second) all.push_back(propertyText(property, value));
    };
    if (kind == ITEM_TYPE::cheats) {
        // A missing or zero floor is read as the first one.
        for (const auto& [property, value] : manualGives(id, std::max(record["floor"].toInt(), 1), level))
            add(property, value);
        return all;
    }
    if (kind == ITEM_TYPE::shizhuang) {
        for (const auto& [property, value] : valuesAt(*this, level)) add(property, value);
        return all;
    }
    const bool isBook = kind == ITEM_TYPE::wuxue;
    const Value base = record[record.has("baseRate") ? "baseRate" : "base"];
    // Position i of the server's list stands for entry i of the mapping: the first value is
    // property 31 for a book and 21 for equipment. Values beyond the mapping are left out.
    for (int i = 0; i < int(std::min(base.size(), std::size(BASE_PROP_MAPPPING))); ++i)
        add((isBook ? BASE_PROP_MAPPPING : EQUIP_BASE_PROP_MAPPPING)[i], base[i].toDouble());
    for (const Value& property : record["props"]) add(property["idx"].toInt(), property["val"].toDouble());
    return all;
}

void Belongings::load(const Value& list) {
    // The check comes before the clearing, so a refused reply leaves the list as it was.
    if (!acceptWhole()) return;
    all_.clear();
    for (const Value& record : list) all_.emplace_back(kind_, record);
}

// An older answer may bring something new, but knows no better what has become of the others.
void Belongings::update(const Value& records) {
    // Asked once for the whole reply, before the loop, so that all its records are judged alike.
    const bool newest = acceptPart();
    for (const Value& record : records) {
        // The position is searched again for each record, since a record added before may have
        // moved the others.
        const auto known = std::ranges::find(all_, objectOf(kind_, record), &Owned::object);
        const bool isNew = known == all_.end();
        if (!newest && !(isNew && record.has("resId"))) continue;
        if (isNew)
            all_.emplace_back(kind_, record);
        else
            *known = Owned(kind_, known->record.with(record.entries()));
    }
}

void Belongings::remove(const Value& objects) {
    // The answer is ignored on purpose of order: things are taken out even when a newer reply has
    // been seen.
    acceptPart();
    for (const Value& object : objects)
        std::erase_if(all_, [id = ObjectId(object)](const Owned& thing) { return thing.object == id; });
}

void Belongings::wear(const List<Worn>& all) {
    if (!acceptPart()) return;
    // These kinds keep their slot when they are taken off; for the others it goes back to 0.
    const bool fitsOneSlot =
        kind_ == ITEM_TYPE::zhuangbei || kind_ == ITEM_TYPE::wuxue || kind_ == ITEM_TYPE::shizhuang;
    for (Owned& thing : all_) {
        const auto worn = std::ranges::find(all, thing.object, &Worn::object);
        const Worn now = worn == all.end() ? Worn{thing.object, 0, fitsOneSlot ? thing.slot : 0, 0} : *worn;
        // Spares rebuilding what hasn't changed.
        if (thing.place == now.place && thing.slot == now.slot && thing.wearer == now.wearer) continue;
        thing = Owned(kind_, thing.record.with({{"pos", now.place}, {"subpos", now.slot}, {"cid", now.wearer}}));
    }
}

Maybe<const Owned> Belongings::at(int place, int slot) const {
    // Slot 0 accepts whichever slot comes first in the list. Place 0 finds nothing, since it is
    // shared by all that is outside the line-up.
    const auto thing = std::ranges::find_if(
        all_, [=](const Owned& one) { return one.place == place && (slot == 0 || one.slot == slot); });
    return place == 0 || thing == all_.end() ? nullptr : &*thing;
}

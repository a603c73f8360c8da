#include "data/Owned.h"

namespace {

Owned owned(ITEM_TYPE kind, const Value& record) {
    Owned thing;
    thing.kind = kind;
    thing.id = record["resId"].toInt();
    thing.star = record["star"].toInt();
    thing.cls = std::max(record["cls"].toInt(), 0);
    thing.object = record["_id"].toString();
    thing.level = record["level"].toInt();
    thing.exp = record["curExp"].toInt();
    thing.place = record["pos"].toInt();
    thing.slot = record["subpos"].toInt();
    thing.wearer = record["cid"].toInt();
    thing.locked = record["lock"].toInt() == 1;
    thing.record = record;
    return thing;
}

}  // namespace

void Belongings::load(const Value& list) {
    outdated_ = false;
    all_.clear();
    for (const Value& record : list) all_.push_back(owned(kind_, record));
}

void Belongings::update(const Value& records) {
    for (const Value& record : records) {
        const auto known = std::ranges::find(all_, record["_id"].toString(), &Owned::object);
        if (known == all_.end())
            all_.push_back(owned(kind_, record));
        else
            *known = owned(kind_, known->record.with(record.entries()));
    }
}

void Belongings::remove(const Value& objects) {
    for (const Value& object : objects)
        std::erase_if(all_, [id = object.toString()](const Owned& thing) { return thing.object == id; });
}

const Owned* Belongings::find(const Value& object) const {
    const auto thing = std::ranges::find(all_, object.toString(), &Owned::object);
    return thing == all_.end() ? nullptr : &*thing;
}

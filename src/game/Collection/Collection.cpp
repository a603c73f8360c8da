#include "game/Collection/Collection.h"

#include <set>

#include "data/Player.h"
#include "data/Tables.h"

namespace {

struct Source {
    const char* key;  // of the reply
    ITEM_TYPE kind;
};
constexpr Source sources[] = {{"card", ITEM_TYPE::xiake},
                              {"equip", ITEM_TYPE::zhuangbei},
                              {"gong", ITEM_TYPE::wuxue},
                              {"cheats", ITEM_TYPE::cheats},
                              {"pet", ITEM_TYPE::chongwu}};
constexpr int costumes = 5;  // the part of the equipment that has them

// Each costume is made for men and for women, and nobody gets both.
bool fitsPlayer(const Value& costume) {
    return Thing::item(costume.toInt()).row()["icon"].toString().ends_with(player().card() == 2 ? "_nv" : "_nan");
}

}  // namespace

// A thing is found only on the first shelf of its book that has a place for it.
void Collection::load(const Value& reply) {
    shelves_.clear();
    std::map<int, std::set<int>> left;
    for (int book = Heroes; book <= Pets; ++book)
        for (const Value& id : reply[sources[book - 1].key]) left[book].insert(id.toInt());
    for (const Value& row : table("data_tujian_tujian").rows()) {
        const int book = std::clamp(row["mainTab"].toInt(), int(Heroes), int(Pets)), part = row["subTab"].toInt();
        const bool isCostume = book == Equipment && part == costumes;
        Shelf shelf{row["name"].toString(), row["star"].toInt()};
        for (const Value& id : row["arr_id"]) {
            if (isCostume && !fitsPlayer(id) && !left[book].contains(id.toInt())) continue;
            const ITEM_TYPE kind = isCostume ? ITEM_TYPE::shizhuang : sources[book - 1].kind;
            shelf.things.push_back({.kind = kind, .id = id.toInt(), .cls = 0});
            const auto own = left[book].find(id.toInt());
            shelf.known.push_back(own != left[book].end());
            if (shelf.known.back()) left[book].erase(own);
        }
        shelves_[{book, part}].push_back(std::move(shelf));
    }
}

int Collection::parts(int book) const {
    return int(std::ranges::count_if(shelves_, [=](const auto& part) { return part.first.first == book; }));
}

const List<Collection::Shelf>& Collection::shelves(int book, int part) const {
    static const List<Shelf> none;
    const auto found = shelves_.find({book, part});
    return found == shelves_.end() ? none : found->second;
}

Amount Collection::known(int book, int part) const {
    Amount amount;
    for (const auto& [place, shelves] : shelves_)
        if (place.first == book && (part == 0 || place.second == part))
            for (const Shelf& shelf : shelves) {
                amount.now += int(std::ranges::count(shelf.known, true));
                amount.full += int(shelf.known.size());
            }
    return amount;
}

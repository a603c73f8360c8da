#include "game/Collection/Collection.h"

#include <set>

#include "data/Player.h"
#include "data/Tables.h"

namespace {

struct Source {
    const char* key;
    ItemKind kind;
};
constexpr Source sources[] = {{"card", ItemKind::Hero},
                              {"equip", ItemKind::Equipment},
                              {"gong", ItemKind::Book},
                              {"cheats", ItemKind::Manual},
                              {"pet", ItemKind::Pet}};
// This part of the equipment book contains the costumes.
constexpr int costumes = 5;

// Each costume exists for male and for female characters. Players can only get their own variant.
bool fitsPlayer(const Json& costume) {
    return Item::byId(costume.toInt())
        .row()["icon"]
        .toString()
        .ends_with(player().characterCardId() == 2 ? "_nv" : "_nan");
}

}  // namespace

// An item that appears in several groups of a book counts as collected only in the first one.
void Collection::load(const Json& reply) {
    groups_.clear();
    std::map<int, std::set<int>> left;
    for (int book = Heroes; book <= Pets; ++book)
        for (const Json& id : reply[sources[book - 1].key]) left[book].insert(id.toInt());
    for (const Json& row : table("data_tujian_tujian").rows()) {
        const int book = std::clamp(row["mainTab"].toInt(), int(Heroes), int(Pets)), part = row["subTab"].toInt();
        const bool isCostume = book == Equipment && part == costumes;
        QualityGroup shelf{row["name"].toString(), row["star"].toInt()};
        for (const Json& id : row["arr_id"]) {
            if (isCostume && !fitsPlayer(id) && !left[book].contains(id.toInt())) continue;
            const ItemKind kind = isCostume ? ItemKind::Costume : sources[book - 1].kind;
            shelf.items.push_back({.kind = kind, .id = id.toInt(), .rank = 0});
            const auto own = left[book].find(id.toInt());
            shelf.isCollected.push_back(own != left[book].end());
            if (shelf.isCollected.back()) left[book].erase(own);
        }
        groups_[{book, part}].push_back(std::move(shelf));
    }
}

int Collection::partCount(int book) const {
    return int(std::ranges::count_if(groups_, [=](const auto& part) { return part.first.first == book; }));
}

const List<Collection::QualityGroup>& Collection::groups(int book, int part) const {
    static const List<QualityGroup> none;
    const auto found = groups_.find({book, part});
    return found == groups_.end() ? none : found->second;
}

CappedAmount Collection::collectedCount(int book, int part) const {
    CappedAmount amount;
    for (const auto& [place, shelves] : groups_)
        if (place.first == book && (part == 0 || place.second == part))
            for (const QualityGroup& shelf : shelves) {
                amount.current += int(std::ranges::count(shelf.isCollected, true));
                amount.max += int(shelf.isCollected.size());
            }
    return amount;
}

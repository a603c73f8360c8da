/*
 * Builds the player's collection from two sources: the table data_tujian_tujian says which items
 * exist and how they are grouped, and the server's reply says which were obtained. load joins them
 * into groups keyed by book and part, and the other methods only read that map. Before the first
 * load they find it empty and report zero or an empty list.
 */
#include "game/Collection/Collection.h"

#include <set>

#include "data/Player.h"
#include "data/Tables.h"

namespace {

struct Source {
    const char* replyKey;
    ItemKind kind;
};
// The order must follow the enum Book, as load reads sources[book - 1]: Heroes is 1 and takes
// entry 0, "card".
constexpr Source sources[] = {{"card", ItemKind::Hero},
                              {"equip", ItemKind::Equipment},
                              {"gong", ItemKind::Book},
                              {"cheats", ItemKind::Manual},
                              {"pet", ItemKind::Pet}};
// This part of the equipment book contains the costumes.
constexpr int costumePart = 5;

// Each costume exists for male and for female characters. Players can only get their own variant.
bool fitsPlayer(const Json& costume) {
    // With card id 2 an icon ending in "_nv" fits; with other ids it must end in "_nan".
    return Item::fromItemTable(costume.toInt())
        .row()["icon"]
        .toString()
        .ends_with(player().characterCardId() == 2 ? "_nv" : "_nan");
}

}  // namespace

// An item that appears in several groups of a book counts as collected only in the first one.
void Collection::load(const Json& reply) {
    groupsByBookAndPart_.clear();
    std::map<int, std::set<int>> uncountedIds;
    for (int book = Heroes; book <= Pets; ++book)
        for (const Json& id : reply[sources[book - 1].replyKey]) uncountedIds[book].insert(id.toInt());
    for (const Json& row : table("data_tujian_tujian").rows()) {
        // The clamp keeps book between 1 and 5, so the index into sources stays in range: a
        // mainTab of 0 becomes 1, and 9 becomes 5.
        const int book = std::clamp(row["mainTab"].toInt(), int(Heroes), int(Pets)), part = row["subTab"].toInt();
        const bool isCostume = book == Equipment && part == costumePart;
        QualityGroup group{row["name"].toString(), row["star"].toInt()};
        for (const Json& id : row["arr_id"]) {
            // A costume of the other variant is still listed if the player owns it, but only until
            // its id has been counted.
            if (isCostume && !fitsPlayer(id) && !uncountedIds[book].contains(id.toInt())) continue;
            const ItemKind kind = isCostume ? ItemKind::Costume : sources[book - 1].kind;
            group.items.push_back({.kind = kind, .id = id.toInt(), .rank = 0});
            const auto found = uncountedIds[book].find(id.toInt());
            // Each item pushes one flag, so both lists keep the same length and order. Erasing the
            // id then makes later groups see it as missing.
            group.collectedFlags.push_back(found != uncountedIds[book].end());
            if (group.collectedFlags.back()) uncountedIds[book].erase(found);
        }
        groupsByBookAndPart_[{book, part}].push_back(std::move(group));
    }
}

int Collection::partCount(int bookNumber) const {
    return int(std::ranges::count_if(groupsByBookAndPart_,
                                     [=](const auto& entry) { return entry.first.first == bookNumber; }));
}

// The reference points into the map and is invalid after the next load. The static empty list
// gives an unknown key something lasting to refer to.
const List<Collection::QualityGroup>& Collection::groups(int bookNumber, int partNumber) const {
    static const List<QualityGroup> none;
    const auto found = groupsByBookAndPart_.find({bookNumber, partNumber});
    return found == groupsByBookAndPart_.end() ? none : found->second;
}

CappedAmount Collection::collectedOfTotal(int bookNumber, int partNumber) const {
    CappedAmount amount;
    for (const auto& [bookAndPart, qualityGroups] : groupsByBookAndPart_)
        if (bookAndPart.first == bookNumber && (partNumber == 0 || bookAndPart.second == partNumber))
            for (const QualityGroup& group : qualityGroups) {
                amount.current += int(std::ranges::count(group.collectedFlags, true));
                amount.softMax += int(group.collectedFlags.size());
            }
    return amount;
}

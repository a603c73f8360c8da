/*
 * Keeps the items of each section of the album, sorted into parts and quality groups, with a flag
 * for each item that the player has obtained. load rebuilds everything from the table
 * data_tujian_tujian and one server reply. The remaining methods are lookups and sums over the
 * result, so they reflect the last load and not items gained since.
 */
#include "game/Collection/CollectionAlbum.h"

#include <set>

#include "data/Player.h"
#include "data/Tables.h"

namespace {

struct Source {
    const char* replyKey;
    ItemKind kind;
};
// Entry 0 belongs to section 1, entry 4 to section 5. A new section needs its entry at the
// matching place, because load finds both the reply key and the item kind by section - 1.
constexpr Source sources[] = {{"card", ItemKind::Hero},
                              {"equip", ItemKind::Equipment},
                              {"gong", ItemKind::Book},
                              {"cheats", ItemKind::Manual},
                              {"pet", ItemKind::Pet}};
// This part of the section `Equipment` contains the costumes.
constexpr int costumePart = 5;

// Each costume exists for male and for female characters. Players can only get their own variant.
bool fitsPlayer(const Json& costume) {
    return Item::fromItemTable(costume.toInt())
        .row()["icon"]
        .toString()
        .ends_with(player().characterCardId() == 2 ? "_nv" : "_nan");
}

}  // namespace

// An item that appears in several groups of a section counts as collected only in the first one.
void CollectionAlbum::load(const Json& reply) {
    groupsBySectionAndPart_.clear();
    // Holds the owned ids that no group has claimed yet, separately for each section, so equal
    // numbers in two sections do not affect each other.
    std::map<int, std::set<int>> uncountedIds;
    for (int section = Heroes; section <= Pets; ++section)
        for (const Json& id : reply[sources[section - 1].replyKey]) uncountedIds[section].insert(id.toInt());
    for (const Json& row : table("data_tujian_tujian").rows()) {
        const int section = std::clamp(row["mainTab"].toInt(), int(Heroes), int(Pets)), part = row["subTab"].toInt();
        const bool isCostume = section == Equipment && part == costumePart;
        QualityGroup group{row["name"].toString(), row["star"].toInt()};
        for (const Json& id : row["arr_id"]) {
            if (isCostume && !fitsPlayer(id) && !uncountedIds[section].contains(id.toInt())) continue;
            // Costumes share the section Equipment and the reply key "equip", so only their kind
            // is replaced here.
            const ItemKind kind = isCostume ? ItemKind::Costume : sources[section - 1].kind;
            group.items.push_back({.kind = kind, .id = id.toInt(), .rank = 0});
            const auto found = uncountedIds[section].find(id.toInt());
            group.collectedFlags.push_back(found != uncountedIds[section].end());
            // For example, if id 7 is owned and stands in two groups, the first gets true and
            // removes it, and the second gets false. The flag must be stored before the erase,
            // which invalidates found.
            if (group.collectedFlags.back()) uncountedIds[section].erase(found);
        }
        groupsBySectionAndPart_[{section, part}].push_back(std::move(group));
    }
}

// Each key is a distinct pair of section and part, so counting keys counts parts, however many
// groups a part has.
int CollectionAlbum::partCount(int sectionNumber) const {
    return int(std::ranges::count_if(groupsBySectionAndPart_,
                                     [=](const auto& entry) { return entry.first.first == sectionNumber; }));
}

const List<CollectionAlbum::QualityGroup>& CollectionAlbum::groups(int sectionNumber, int partNumber) const {
    static const List<QualityGroup> none;
    const auto found = groupsBySectionAndPart_.find({sectionNumber, partNumber});
    return found == groupsBySectionAndPart_.end() ? none : found->second;
}

// Two groups with 2 of 5 and 1 of 3 items collected give 3 of 8. An item in two groups adds 2 to
// the total but at most 1 to the collected count. Without a matching group nothing is added.
SoftCappedAmount CollectionAlbum::collectedOfTotal(int sectionNumber, int partNumber) const {
    SoftCappedAmount amount;
    for (const auto& [sectionAndPart, qualityGroups] : groupsBySectionAndPart_)
        if (sectionAndPart.first == sectionNumber && (partNumber == 0 || sectionAndPart.second == partNumber))
            for (const QualityGroup& group : qualityGroups) {
                amount.current += int(std::ranges::count(group.collectedFlags, true));
                amount.softMax += int(group.collectedFlags.size());
            }
    return amount;
}

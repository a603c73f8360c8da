#pragma once

#include "data/Item.h"
#include "data/Player.h"
#include "engine/List.h"

class Navigator;

// Lists all items of the game in sections, and knows which of them the player has ever owned.
class CollectionAlbum {
public:
    enum Section { Heroes = 1, Equipment, MartialBooks, Manuals, Pets };

    struct QualityGroup {
        std::string itemTypeName;
        int stars = 0;
        List<Item> items;
        // This list has one entry for each item.
        List<char> collectedFlags;
    };

    // Loads a reply to handbook/getAll.
    void load(const Json& reply);
    int partCount(int sectionNumber) const;
    const List<QualityGroup>& groups(int sectionNumber, int partNumber) const;
    // With part 0, the result covers the whole section.
    SoftCappedAmount collectedOfTotal(int sectionNumber, int partNumber = 0) const;

private:
    std::map<std::pair<int, int>, List<QualityGroup>> groupsBySectionAndPart_;
};

inline CollectionAlbum& collectionAlbum() {
    return context().model<CollectionAlbum>();
}

void registerCollectionScreens(Navigator& navigator);

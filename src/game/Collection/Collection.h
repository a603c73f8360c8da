#pragma once

#include "data/Item.h"
#include "data/Player.h"
#include "engine/List.h"

class Navigator;

// Lists all items of the game in books, with those that the player has ever owned.
class Collection {
public:
    enum Book { Heroes = 1, Equipment, MartialBooks, Manuals, Pets };

    struct QualityGroup {
        std::string name;
        int stars = 0;
        List<Item> items;
        // This list has one entry for each item.
        List<char> isCollected;
    };

    // Loads a reply to handbook/getAll.
    void load(const Json& reply);
    int partCount(int book) const;
    const List<QualityGroup>& groups(int book, int part) const;
    // With part 0, the result covers the whole book.
    CappedAmount collectedCount(int book, int part = 0) const;

private:
    std::map<std::pair<int, int>, List<QualityGroup>> groups_;
};

inline Collection& collection() {
    return context().model<Collection>();
}

void registerCollectionScreens(Navigator& navigator);

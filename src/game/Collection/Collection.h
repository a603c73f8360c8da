#pragma once

#include "data/Item.h"
#include "data/Player.h"
#include "engine/List.h"

class Navigator;

// The collection books: of all that can be had, what the player has had.
class Collection {
public:
    enum Book { Heroes = 1, Equipment, MartialBooks, Manuals, Pets };

    // Things of one quality, which stand together.
    struct QualityGroup {
        std::string name;
        int stars = 0;
        List<Item> items;
        List<char> isCollected;  // one for each of them
    };

    void load(const Json& reply);   // of handbook/getAll
    int partCount(int book) const;  // of a book, from 1
    const List<QualityGroup>& groups(int book, int part) const;
    CappedAmount collectedCount(int book, int part = 0) const;  // 0: in all of them

private:
    std::map<std::pair<int, int>, List<QualityGroup>> groups_;
};

inline Collection& collection() {
    return context().model<Collection>();
}

void registerCollectionScreens(Navigator& navigator);

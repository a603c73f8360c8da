#pragma once

#include "data/Player.h"
#include "data/Thing.h"
#include "engine/List.h"

class Navigator;

// The collection books: of all that can be had, what the player has had.
class Collection {
public:
    enum Book { Heroes = 1, Equipment, Martial, Manuals, Pets };

    // Things of one quality, which stand together.
    struct Shelf {
        std::string name;
        int stars = 0;
        List<Thing> things;
        List<char> known;  // one for each of them
    };

    void load(const Value& reply);  // of handbook/getAll
    int parts(int book) const;      // of a book, from 1
    const List<Shelf>& shelves(int book, int part) const;
    Amount known(int book, int part = 0) const;  // 0: in all of them

private:
    std::map<std::pair<int, int>, List<Shelf>> shelves_;
};

inline Collection& collection() {
    return context().model<Collection>();
}

void addCollectionScreens(Navigator& navigator);

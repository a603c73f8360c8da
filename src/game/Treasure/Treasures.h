#pragma once
#include <array>
#include <string>

#include "data/GameTime.h"
#include "data/Item.h"
#include "engine/Context.h"
#include "engine/List.h"

// A book of martial arts that is made of volumes, and how many of each the player has.
struct Treasure {
    Thing book;
    List<Item> volumes;

    long long copies() const;  // that the volumes make
};

std::string volumeName(int volume);  // 《孟德新书》残卷三

// The books that are put together from volumes, which one takes from others.
class Treasures {
public:
    enum Art { Inner, Outer };

    void load(const Value& reply);                    // of snatch/list
    void spend(const Thing& book, long long copies);  // one of each volume for every copy
    const List<Treasure>& of(int art) const { return all_[std::size_t(art)]; }

    Moment truce;          // until then nobody takes anything from the player
    long long tokens = 0;  // for further ones

private:
    std::array<List<Treasure>, 2> all_;
};

inline Treasures& treasures() {
    return context().model<Treasures>();
}

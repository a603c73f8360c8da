#pragma once
#include <array>
#include <string>

#include "data/BagItem.h"
#include "data/GameTime.h"
#include "engine/Context.h"
#include "engine/List.h"

// A book of martial arts that is made of volumes, and how many of each the player has.
struct VolumeBook {
    Item book;
    List<BagItem> volumes;

    long long completeSets() const;  // that the volumes make
};

std::string volumeName(int volume);  // 《孟德新书》残卷三

// The books that are put together from volumes, which one takes from others.
class BookVolumes {
public:
    enum Art { Inner, Outer };

    void load(const Json& reply);                            // of snatch/list
    void removeVolumes(const Item& book, long long copies);  // one of each volume for every copy
    const List<VolumeBook>& booksOf(int art) const { return booksByArt_[std::size_t(art)]; }

    TimePoint truceEndsAt;      // until then nobody takes anything from the player
    long long truceTokens = 0;  // for further ones

private:
    std::array<List<VolumeBook>, 2> booksByArt_;
};

inline BookVolumes& bookVolumes() {
    return context().model<BookVolumes>();
}

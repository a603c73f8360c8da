#pragma once
#include <array>
#include <string>

#include "data/BagItem.h"
#include "data/ServerClock.h"
#include "engine/Context.h"
#include "engine/List.h"

// A book of martial arts that is combined from volumes, with the number of each volume that the player has.
struct VolumeBook {
    Item book;
    List<BagItem> volumes;

    // Returns how many copies of the book can be combined.
    long long combinableCopies() const;
};

// Returns a text such as 《孟德新书》残卷三.
std::string volumeName(int volumeId);

// The books that are combined from volumes. Players snatch volumes from each other.
class BookVolumes {
public:
    enum Art { Inner, Outer };

    // Takes over the reply to snatch/list.
    void load(const Json& reply);
    // Removes one of each volume for every copy.
    void removeVolumes(const Item& book, long long copyCount);
    const List<VolumeBook>& booksOf(int art) const { return booksByArt_[std::size_t(art)]; }

    // Until then, other players cannot snatch volumes from the player.
    TimePoint truceEndsAt;
    // Each token starts another truce.
    long long truceTokenCount = 0;

private:
    std::array<List<VolumeBook>, 2> booksByArt_;
};

inline BookVolumes& bookVolumes() {
    return context().model<BookVolumes>();
}

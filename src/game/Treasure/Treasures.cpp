/*
 * Keeps the books that are made of volumes, in one sorted list per art, along with the truce and
 * its tokens. `load` replaces everything from a reply; `spend` adjusts the counts in between.
 */
#include "game/Treasure/Treasures.h"

#include "data/Texts.h"

namespace {

Treasure treasureFrom(const Value& told) {
    Treasure treasure{.book = Thing::item(told["id"].toInt())};
    // The book's row sets the order of the volumes. Those missing from the reply are left out,
    // while a held count of 0 stays.
    for (const Value& volume : treasure.book.row()["para1"])
        if (const Value& held = told["items"][volume.toString()]; !held.isNull())
            treasure.volumes.emplace_back(volume.toInt(), std::max(0ll, held.toLong()));
    return treasure;
}

}  // namespace

// The scarcest volume sets the limit: counts of 3, 1 and 2 make one copy.
long long Treasure::copies() const {
    const auto fewest = std::ranges::min_element(volumes, {}, &Item::count);
    return fewest == volumes.end() ? 0 : fewest->count;
}

std::string volumeName(int volume) {
    const Thing book = Thing::item(Item(volume)["para3"].toInt());
    int place = 0;
    // The place in the book's list, from 1, becomes the numeral in the name.
    for (const Value& one : book.row()["para1"]) {
        ++place;
        if (one.toInt() == volume) return tr("@Fragment", book.name(), numeral(place));
    }
    return Thing::item(volume).name();
}

void Treasures::spend(const Thing& book, long long copies) {
    for (List<Treasure>& art : all_)
        for (Treasure& one : art)
            if (one.book == book)
                for (Item& volume : one.volumes) volume.count = std::max(0ll, volume.count - copies);
}

void Treasures::load(const Value& reply) {
    truce = Moment::in(reply["1"]["warFreeTime"]);
    tokens = reply["1"]["warFreeCnt"].toLong();
    for (const int art : {Inner, Outer}) {
        List<Treasure>& all = all_[std::size_t(art)];
        all.clear();
        for (const Value& told : reply[art == Inner ? "2" : "3"]) all.push_back(treasureFrom(told));
        std::ranges::stable_sort(all, {}, [](const Treasure& one) { return one.book.row()["order"].toInt(); });
    }
}

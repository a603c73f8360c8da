#include "game/Treasure/BookVolumes.h"

#include "data/Texts.h"

namespace {

VolumeBook treasureFrom(const Json& told) {
    VolumeBook treasure{.book = Item::byId(told["id"].toInt())};
    for (const Json& volume : treasure.book.row()["para1"])
        if (const Json& held = told["items"][volume.toString()]; !held.isNull())
            treasure.volumes.emplace_back(volume.toInt(), std::max(0ll, held.toLong()));
    return treasure;
}

}  // namespace

long long VolumeBook::completeSets() const {
    const auto fewest = std::ranges::min_element(volumes, {}, &BagItem::count);
    return fewest == volumes.end() ? 0 : fewest->count;
}

std::string volumeName(int volume) {
    const Item book = Item::byId(BagItem(volume)["para3"].toInt());
    int place = 0;
    for (const Json& one : book.row()["para1"]) {
        ++place;
        if (one.toInt() == volume) return tr("@Fragment", book.name(), chineseNumeral(place));
    }
    return Item::byId(volume).name();
}

void BookVolumes::removeVolumes(const Item& book, long long copies) {
    for (List<VolumeBook>& art : booksByArt_)
        for (VolumeBook& one : art)
            if (one.book == book)
                for (BagItem& volume : one.volumes) volume.count = std::max(0ll, volume.count - copies);
}

void BookVolumes::load(const Json& reply) {
    truceEndsAt = TimePoint::in(reply["1"]["warFreeTime"]);
    truceTokens = reply["1"]["warFreeCnt"].toLong();
    for (const int art : {Inner, Outer}) {
        List<VolumeBook>& all = booksByArt_[std::size_t(art)];
        all.clear();
        for (const Json& told : reply[art == Inner ? "2" : "3"]) all.push_back(treasureFrom(told));
        std::ranges::stable_sort(all, {}, [](const VolumeBook& one) { return one.book.row()["order"].toInt(); });
    }
}

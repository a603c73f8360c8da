/*
 * Turns the server's reply into books with a count per volume, one list for each of the two arts,
 * and works out how many copies can be combined. In the item table a book's para1 lists its volume
 * ids, and a volume's para3 leads back to the book. Counts stay at zero or above, both when loaded
 * and when volumes are used up.
 */
#include "game/Treasure/BookVolumes.h"

#include "data/Texts.h"

namespace {

VolumeBook volumeBookFrom(const Json& record) {
    VolumeBook volumeBook{.book = Item::fromItemTable(record["id"].toInt())};
    // A volume that is absent from the items is left out, whereas one with a count of 0 keeps its
    // place.
    for (const Json& volume : volumeBook.book.row()["para1"])
        if (const Json& count = record["items"][volume.toString()]; !count.isNull())
            volumeBook.volumes.emplace_back(volume.toInt(), std::max(0ll, count.toLong()));
    return volumeBook;
}

}  // namespace

long long VolumeBook::combinableCopies() const {
    // The scarcest volume sets the limit: counts of 3, 1 and 2 give one copy.
    const auto rarestVolume = std::ranges::min_element(volumes, {}, &BagItem::count);
    return rarestVolume == volumes.end() ? 0 : rarestVolume->count;
}

std::string volumeName(int volumeId) {
    const Item book = Item::fromItemTable(BagItem(volumeId)["para3"].toInt());
    int volumeNumber = 0;
    for (const Json& record : book.row()["para1"]) {
        ++volumeNumber;
        if (record.toInt() == volumeId) return tr("@Fragment", book.name(), chineseNumeralUpToTen(volumeNumber));
    }
    // A volume that its book's list does not contain goes by its own item name.
    return Item::fromItemTable(volumeId).name();
}

void BookVolumes::removeVolumes(const Item& book, long long copyCount) {
    for (List<VolumeBook>& books : booksByArt_)
        for (VolumeBook& volumeBook : books)
            if (volumeBook.book == book)
                for (BagItem& volume : volumeBook.volumes) volume.count = std::max(0ll, volume.count - copyCount);
}

void BookVolumes::load(const Json& reply) {
    truceEndsAt = TimePoint::in(reply["1"]["warFreeTime"]);
    truceTokenCount = reply["1"]["warFreeCnt"].toLong();
    for (const int art : {Inner, Outer}) {
        List<VolumeBook>& books = booksByArt_[std::size_t(art)];
        books.clear();
        for (const Json& record : reply[art == Inner ? "2" : "3"]) books.push_back(volumeBookFrom(record));
        std::ranges::stable_sort(books, {},
                                 [](const VolumeBook& volumeBook) { return volumeBook.book.row()["order"].toInt(); });
    }
}

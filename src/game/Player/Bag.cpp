/*
 * Keeps the bag's view of props, books and gifts in step with the lists in `player()`, which hold
 * the data. Replies either replace the lists or leave them marked for a refetch. Sales start from
 * `sellableItems`, whose entries `removeSold` later takes out of the same lists.
 */
#include "game/Player/Bag.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/TrainingProgress.h"
#include "net/requests/Bag.h"

namespace {

// Experience that was fed to a book raises its price, and more so for better books.
long long bookSalePrice(const OwnedItem& book) {
    const Json level = table("data_kongfu_kongfu").firstWhere([&](const Json& row) {
        return row["strengthenlevel"].toInt() == book.level;
    });
    const int star = book.quality();
    // With 3 stars, a `sumexp` entry of 1000, 50 experience since the level up and a price of 200,
    // this is 1050 * 5 * 2 + 200 = 10700. With 1 star the factor is 0, which leaves the price from
    // the table.
    return (level["sumexp"][star - 1].toLong() + book.experienceSinceLevelUp) * 5 * (star - 1) +
           book.row()["price"].toLong();
}

}  // namespace

void Bag::loadPagesOrMarkOutdated(const Json& pageLists) {
    if (pageLists.listSize() <= 1) return markOutdated();
    player().bagItems(BagKind::Prop).load(pageLists[0]);
    player().books().load(pageLists[1]);
    player().bagItems(BagKind::Gift).load(pageLists[2]);
}

void Bag::markOutdated() {
    for (const ItemKind kind : kinds) player().markItemsOutdated(kind);
}

int Bag::usedSlots(BagKind bag) const {
    // Without a list of single owned items for this kind, the stacks are counted, so a stack takes
    // one slot whatever its count.
    const CheckedPointer<const OwnedItems> ownedItems = player().ownedItems(firstItemKindIn(bag));
    return int(ownedItems ? ownedItems->all().size() : bagItems(bag).size());
}

// Gifts cannot be sold, nor can books that a hero wears.
List<SaleOrFoodItem> Bag::sellableItems(BagKind page, std::size_t maxCount) const {
    List<SaleOrFoodItem> sellable;
    // `maxCount` defaults to SIZE_MAX, which could not be reserved.
    sellable.reserve(std::min(maxCount, bagItems(BagKind::Prop).size()));
    const Table& rows = table("data_item_item");
    if (page == BagKind::Prop)
        for (const BagItem& item : bagItems(BagKind::Prop)) {
            if (sellable.size() == maxCount) break;
            if (const Json row = rows.find(item.id); row["sale"].toInt() == 1)
                sellable.push_back({item, std::to_string(item.id), row["price"].toLong()});
        }
    if (page == BagKind::Book)
        for (const OwnedItem& book : itemsNotInUseOrLocked(player().books().all())) {
            if (sellable.size() == maxCount) break;
            if (book.row()["sale"].toInt() == 1)
                sellable.push_back({{book, 1}, book.instanceId, bookSalePrice(book), book.level});
        }
    return sellable;
}

void Bag::removeSold(const List<SaleOrFoodItem>& soldItems) {
    // Books leave by their instance id. Other items are taken from their stack, so selling 3 of 10
    // props leaves 7.
    for (const SaleOrFoodItem& item : soldItems)
        if (item.kind == ItemKind::Book)
            player().removeOwnedItems(ItemKind::Book, item.instanceOrItemId);
        else
            player().bagItems(BagKind::Prop).changeCount(item.id, -item.count);
}

#include "game/Player/Bag.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Training.h"
#include "net/requests/Bag.h"

namespace {

// What was put into it counts the more, the better the book is.
long long priceOf(const Owned& book) {
    const Value level = table("data_kongfu_kongfu").first([&](const Value& row) {
        return row["strengthenlevel"].toInt() == book.level;
    });
    const int star = std::clamp(book.star, 1, 6);
    return (level["sumexp"][star - 1].toLong() + book.exp) * 5 * (star - 1) + book.row()["price"].toLong();
}

}  // namespace

void Bag::load(const Value& lists) {
    if (lists.size() <= 1) return outdate();
    player().items(BAG_TYPE::daoju).load(lists[0]);
    player().books().load(lists[1]);
    player().items(BAG_TYPE::lipin).load(lists[2]);
}

void Bag::outdate() {
    for (const ITEM_TYPE kind : kinds) player().outdate(kind);
}

int Bag::held(BAG_TYPE bag) const {
    const Maybe<const Belongings> all = player().belongings(kindIn(bag));
    return int(all ? all->all().size() : items(bag).size());
}

// Servers buy no gifts, and no book that somebody wears.
List<Ware> Bag::wares(BAG_TYPE page, std::size_t most) const {
    List<Ware> wares;
    wares.reserve(std::min(most, items(BAG_TYPE::daoju).size()));
    const Table& rows = table("data_item_item");
    if (page == BAG_TYPE::daoju)
        for (const Item& item : items(BAG_TYPE::daoju)) {
            if (wares.size() == most) break;
            if (const Value row = rows.find(item.id); row["sale"].toInt() == 1)
                wares.push_back({item, std::to_string(item.id), row["price"].toLong()});
        }
    if (page == BAG_TYPE::wuxue)
        for (const Owned& book : spares(player().books().all()))
            if (book.row()["sale"].toInt() == 1) wares.push_back({{book, 1}, book.object, priceOf(book), book.level});
    return wares;
}

void Bag::sold(const List<Ware>& wares) {
    for (const Ware& ware : wares)
        if (ware.kind == ITEM_TYPE::wuxue)
            player().lose(ITEM_TYPE::wuxue, ware.object);
        else
            player().items(BAG_TYPE::daoju).add(ware.id, -ware.count);
}

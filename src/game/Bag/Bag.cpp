/*
 * Keeps the lists of the bag up to date and finds what can be sold from them. Props and gifts are
 * stored here, books with the player, so the methods branch by page. An outdated list stays
 * readable until renew() asks for it, and the answer enters through load(). After a sale, sold()
 * takes the goods out without asking the server.
 */
#include "game/Bag/Bag.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "net/requests/Bag.h"

namespace {

// What was put into it counts the more, the better the book is.
long long priceOf(const Owned& book) {
    const Value level = table("data_kongfu_kongfu").first([&](const Value& row) {
        return row["strengthenlevel"].toInt() == book.level;
    });
    // One star makes the factor 0, so only the base price counts. With 3 stars, a sum of 100 for
    // the level, 20 experience and a base price of 500, it is (100 + 20) * 5 * 2 + 500 = 1700.
    return (level["sumexp"][book.star - 1].toLong() + book.exp) * 5 * (book.star - 1) + book.row()["price"].toLong();
}

}  // namespace

void Bag::load(BAG_TYPE page, const Value& reply) {
    rooms_[page] = {.places = reply["3"].toInt(), .cost = reply["4"].toInt(), .more = reply["5"].toInt()};
    if (page == BAG_TYPE::wuxue)
        player().books().load(reply["1"]);
    else
        (page == BAG_TYPE::lipin ? gifts_ : props_).load(reply["1"]);
}

void Bag::load(const Value& lists) {
    // Without the lists the present contents are unknown, so all three pages have to be asked for
    // again.
    if (!lists.isList()) return outdate();
    props_.load(lists[0]);
    player().books().load(lists[1]);
    gifts_.load(lists[2]);
}

void Bag::outdate() {
    props_.outdate();
    gifts_.outdate();
    player().books().outdate();
}

void Bag::outdate(const Refusal& refusal) {
    if (refusal.why != Refusal::Refused) outdate();
}

std::vector<Question> Bag::questions() const {
    std::vector<Question> all;
    const auto ask = [&all](bool outdated, const Request& request, BAG_TYPE page) {
        if (outdated) all.push_back({request, {}, {.keep = [page](const Value& reply) { bag().load(page, reply); }}});
    };
    ask(player().books().outdated(), request::bookList, BAG_TYPE::wuxue);
    ask(props_.outdated(), request::itemList, BAG_TYPE::daoju);
    ask(gifts_.outdated(), request::giftList, BAG_TYPE::lipin);
    return all;
}

void Bag::renew(Scope& asking, std::function<void()> then) {
    const std::vector<Question> all = questions();
    // With nothing to ask, the callback runs at once, before this method returns.
    if (all.empty()) return then();
    sendAll(asking, all, [then = std::move(then)](const auto&) { then(); });
}

int Bag::held(BAG_TYPE page) const {
    return int(page == BAG_TYPE::wuxue ? player().books().all().size() : items(page).size());
}

// Servers buy no gifts, and no book that somebody wears.
std::vector<Ware> Bag::wares(BAG_TYPE page) const {
    std::vector<Ware> wares;
    if (page == BAG_TYPE::daoju)
        for (const Item& item : props_.all())
            if (item["sale"].toInt() == 1) wares.push_back({item, std::to_string(item.id), item["price"].toLong()});
    if (page == BAG_TYPE::wuxue)
        for (const Owned& book : player().books().all())
            if (book.row()["sale"].toInt() == 1 && book.place == 0)
                wares.push_back({{book, 1}, book.object, priceOf(book), book.level});
    return wares;
}

void Bag::sold(const std::vector<Ware>& wares) {
    // A book is removed as a single object, while props lose the sold count. Gifts need no case,
    // because wares() offers none.
    for (const Ware& ware : wares)
        if (ware.kind == ITEM_TYPE::wuxue)
            player().books().remove(ware.object);
        else
            props_.add(ware.id, -ware.count);
}

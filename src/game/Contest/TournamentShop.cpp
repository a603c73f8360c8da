/*
 * Supplies the exchange page with a desk for the martial contest: how to ask for the goods, read
 * the list, buy, and read the result. The server's list tells what is held and left, while price,
 * level and contents come from a local table.
 */
#include "game/Contest/TournamentShop.h"

#include "data/Tables.h"
#include "game/Contest/ExchangePage.h"
#include "net/requests/Contest.h"

namespace {

// This shop numbers them its own way.
ExchangeItem::Period periodOf(const Value& number) {
    // Here 2 is a week and 3 a day, the reverse of the enum's values, so a plain cast would swap
    // them. Other numbers mean InAll.
    return number.toInt() == 2 ? ExchangeItem::Week : number.toInt() == 3 ? ExchangeItem::Day : ExchangeItem::InAll;
}

// Those of the table that the server has, the ones that are gone last.
std::vector<ExchangeItem> items(const Value& reply) {
    std::vector<ExchangeItem> all;
    for (const Value& entry : reply["list"]) {
        const Value row = table("data_biwu_shop_biwu_shop").find(entry["itemId"]);
        // An item unknown to the table has no price or contents to show, so it is passed over.
        if (row.isNull()) continue;
        all.push_back(
            {.id = row["id"].toInt(),
             .thing = {{.kind = ITEM_TYPE(row["type"].toInt()), .id = row["item"].toInt()}, row["num"].toLong(1)},
             .price = row["price"].toLong(),
             .held = entry["had"].toLong(),
             .left = entry["number"].toInt(),
             .period = periodOf(row["type1"]),
             .level = row["level"].toInt()});
    }
    // False sorts before true: ids 5, 7 and 9 with 0, 3 and -1 left come out as 7, 9, 5.
    std::ranges::sort(all, {}, [](const ExchangeItem& item) { return std::pair(item.left == 0, item.id); });
    return all;
}

const ExchangeDesk desk{
    .list = [] { return Question{request::tournamentShop}; },
    .items = items,
    .balance = "honor",
    .take =
        [](const ExchangeItem& item, int count) {
            return Question{request::buyTournamentGoods, {{"itemId", item.id}, {"num", count}}};
        },
    .taken =
        [](const Value& reply, const ExchangeItem& item, int count) {
            // The amount held is worked out here, the balance is read from the reply. Holding 4
            // and buying 2 packs of 10 gives 4 + 2 * 10 = 24.
            return ExchangeDesk::Taken{.fullBags = reply["packetOut"],
                                       .left = item.left - count,
                                       .held = item.held + count * item.thing.count,
                                       .balance = reply["honor"].toLong()};
        },
};

}  // namespace

std::unique_ptr<Node> tournamentShop(Size size) {
    // Passing the desk explicitly replaces the default that the options would get from
    // exchangeDesk.
    return std::make_unique<ExchangePage>(size,
                                          ExchangePage::Options{.shop = ExchangeShop::BIWU_SHOP_TYPE, .desk = desk});
}

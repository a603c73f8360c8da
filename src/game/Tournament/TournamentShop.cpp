#include "game/Tournament/TournamentShop.h"

#include "data/Tables.h"
#include "net/requests/Contest.h"

namespace {

// This shop numbers them its own way.
ExchangeItem::Period periodOf(const Value& number) {
    return number.toInt() == 2 ? ExchangeItem::Week : number.toInt() == 3 ? ExchangeItem::Day : ExchangeItem::InAll;
}

// Those of the table that the server has, the ones that are gone last.
std::vector<ExchangeItem> items(const Value& reply) {
    std::vector<ExchangeItem> all;
    for (const Value& entry : reply["list"]) {
        const Value row = table("data_biwu_shop_biwu_shop").find(entry["itemId"]);
        if (row.isNull()) continue;
        ExchangeItem item = exchangeItem(row);
        item.held = entry["had"].toLong();
        item.left = entry["number"].toInt();
        item.period = periodOf(row["type1"]);
        all.push_back(item);
    }
    std::ranges::sort(all, {}, [](const ExchangeItem& item) { return std::pair(item.left == 0, item.id); });
    return all;
}

}  // namespace

ExchangePage::Options tournamentShop() {
    const auto take = [](const ExchangeItem& item, int count) {
        return Question{request::buyTournamentGoods, {{"itemId", item.id}, {"num", count}}};
    };
    const auto taken = [](const Value& reply, const ExchangeItem& item, int count) {
        return ExchangeDesk::Taken{.fullBags = reply["packetOut"],
                                   .left = item.left - count,
                                   .held = item.held + count * item.thing.count,
                                   .balance = reply["honor"].toLong()};
    };
    return {
        .shop = ExchangeShop::BIWU_SHOP_TYPE,
        .desk = {.list = {request::tournamentShop}, .items = items, .balance = "honor", .take = take, .taken = taken}};
}

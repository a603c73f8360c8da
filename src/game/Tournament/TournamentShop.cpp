#include "game/Tournament/TournamentShop.h"

#include "data/Tables.h"
#include "game/Trade/ExchangeShops.h"
#include "net/requests/Contest.h"

namespace {

// This shop numbers them its own way.
Article::Period periodOf(const Value& number) {
    return number.toInt() == 2 ? Article::Week : number.toInt() == 3 ? Article::Day : Article::InAll;
}

// Those of the table that the server has, the ones that are gone last.
List<Article> wares(const Value& reply) {
    purse().set(Currency::Honour, reply["honor"]);
    List<Article> all;
    for (const Value& offer : reply["list"]) {
        const Value row = table("data_biwu_shop_biwu_shop").find(offer["itemId"]);
        if (row.isNull()) continue;
        Article& ware = all.emplace_back(exchangeWare(row, Currency::Honour));
        ware.held = offer["had"].toLong();
        ware.left = offer["number"].toInt();
        ware.period = periodOf(row["type1"]);
        ware.leaves = ware.period == Article::InAll;
    }
    std::ranges::sort(all, {}, [](const Article& ware) { return std::pair(ware.left == 0, ware.id); });
    return all;
}

}  // namespace

Shop tournamentShop() {
    const auto buy = [](const Article& ware, int count) {
        return Question{request::buyTournamentGoods, {{"itemId", ware.id}, {"num", count}}};
    };
    const auto bought = [](const Value& reply, Article&) -> Shop::Bought {
        purse().set(Currency::Honour, reply["honor"]);
        return {};
    };
    return {
        .list = {request::tournamentShop}, .wares = wares, .buy = buy, .bought = bought, .takes = {Currency::Honour}};
}

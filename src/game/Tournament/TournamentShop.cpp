#include "game/Tournament/TournamentShop.h"

#include "data/Tables.h"
#include "game/Trade/ExchangeShops.h"
#include "net/requests/Contest.h"

namespace {

// This shop has its own numbers for the periods.
ShopOffer::LimitPeriod periodOf(const Json& number) {
    return number.toInt() == 2 ? ShopOffer::Week : number.toInt() == 3 ? ShopOffer::Day : ShopOffer::Total;
}

// Returns the offers that are in the table and on the server, with those that are sold out at the end.
List<ShopOffer> wares(const Json& reply) {
    purse().setAmount(Currency::Honour, reply["honor"]);
    List<ShopOffer> all;
    for (const Json& offer : reply["list"]) {
        const Json row = table("data_biwu_shop_biwu_shop").find(offer["itemId"]);
        if (row.isNull()) continue;
        ShopOffer& ware = all.emplace_back(exchangeOffer(row, Currency::Honour));
        ware.ownedCount = offer["had"].toLong();
        ware.remainingPurchases = offer["number"].toInt();
        ware.limitPeriod = periodOf(row["type1"]);
        ware.disappearsWhenUsedUp = ware.limitPeriod == ShopOffer::Total;
    }
    std::ranges::sort(all, {}, [](const ShopOffer& ware) { return std::pair(ware.remainingPurchases == 0, ware.id); });
    return all;
}

}  // namespace

ShopConfig tournamentShopConfig() {
    const auto buy = [](const ShopOffer& ware, int count) {
        return Request{request::buyInTournamentShop, {{"itemId", ware.id}, {"num", count}}};
    };
    const auto bought = [](const Json& reply, ShopOffer&) -> ShopConfig::PurchaseResult {
        purse().setAmount(Currency::Honour, reply["honor"]);
        return {};
    };
    return {.listRequest = {request::tournamentShopOffers},
            .readOffers = wares,
            .purchaseRequest = buy,
            .readPurchase = bought,
            .shownCurrencies = {Currency::Honour}};
}

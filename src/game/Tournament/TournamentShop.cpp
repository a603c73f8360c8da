#include "game/Tournament/TournamentShop.h"

#include "data/Tables.h"
#include "game/Trade/ExchangeShops.h"
#include "net/requests/Contest.h"

namespace {

// This shop has its own numbers for the periods.
ShopOffer::LimitPeriod periodOf(const Json& periodNumber) {
    return periodNumber.toInt() == 2 ? ShopOffer::Week : periodNumber.toInt() == 3 ? ShopOffer::Day : ShopOffer::Total;
}

// Returns the offers that are in the table and on the server, with those that are sold out at the end.
List<ShopOffer> readOffers(const Json& reply) {
    purse().setAmount(Currency::Honour, reply["honor"]);
    List<ShopOffer> offers;
    for (const Json& record : reply["list"]) {
        const Json row = table("data_biwu_shop_biwu_shop").find(record["itemId"]);
        if (row.isNull()) continue;
        ShopOffer& offer = offers.emplace_back(exchangeOfferFromRow(row, Currency::Honour));
        offer.ownedCount = record["had"].toLong();
        offer.remainingPurchases = record["number"].toInt();
        offer.limitPeriod = periodOf(row["type1"]);
        offer.isRemovedAtPurchaseLimit = offer.limitPeriod == ShopOffer::Total;
    }
    std::ranges::sort(offers, {},
                      [](const ShopOffer& offer) { return std::pair(offer.remainingPurchases == 0, offer.id); });
    return offers;
}

}  // namespace

ShopConfig tournamentShopConfig() {
    const auto purchaseRequest = [](const ShopOffer& offer, int count) {
        return Request{request::buyInTournamentShop, {{"itemId", offer.id}, {"num", count}}};
    };
    const auto readResultAndCorrectOffer = [](const Json& reply, ShopOffer&) -> ShopConfig::RefusalOrNewList {
        purse().setAmount(Currency::Honour, reply["honor"]);
        return {};
    };
    return {.listRequest = {request::tournamentShopOffers},
            .readOffers = readOffers,
            .purchaseRequest = purchaseRequest,
            .readResultAndCorrectOffer = readResultAndCorrectOffer,
            .shownCurrencies = {Currency::Honour}};
}

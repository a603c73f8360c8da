#include "game/Trade/ExchangeShops.h"

#include "data/Tables.h"
#include "net/requests/Contest.h"

namespace {

using enum ExchangeShopKind;

struct Sort {
    ExchangeShopKind shop;
    // Requests use this number. It is 0 if they leave it out.
    int number;
    Currency takes;
};
constexpr Sort sorts[] = {{Arena, 0, Currency::Prestige},
                          {Tower, 2, Currency::TrialStones},
                          {CrossContest, 3, Currency::Fame},
                          {GuildBattle, 4, Currency::Exploits}};

void tell(ShopOffer& ware, const Json& offer) {
    ware.remainingPurchases = offer["num1"].toInt();
    ware.ownedCount = offer["had"].toLong();
}

// The shop's own replies may not contain the prestige.
Request askForPrestige() {
    return {request::arenaState, {}, {.updateModels = [](const Json& reply) {
                purse().setAmount(Currency::Prestige, reply["3"]);
            }}};
}

}  // namespace

ShopOffer exchangeOffer(const Json& row, Currency currency) {
    return {.id = row["id"].toInt(),
            .itemStack = {{.kind = ItemKind(row["type"].toInt()), .id = row["item"].toInt()}, row["num"].toLong(1)},
            .price = {.currency = currency, .basePrice = row["price"].toLong()},
            .minLevel = row["level"].toInt()};
}

ShopConfig exchangeShop(ExchangeShopKind shop) {
    const Sort sort = *std::ranges::find(sorts, shop, &Sort::shop);
    List<Json::Entry> where;
    if (sort.number) where = {{"shopType", sort.number}};
    const auto wares = [sort](const Json& reply) {
        if (sort.number) purse().setAmount(sort.takes, reply["2"]);
        List<ShopOffer> all;
        for (const Json& offer : reply["1"]) {
            const Json row = table("data_shop_jingjichang_shop_jingjichang").find(offer["id"]);
            if (row.isNull()) continue;
            ShopOffer& ware = all.emplace_back(exchangeOffer(row, sort.takes));
            ware.limitPeriod = ShopOffer::LimitPeriod(row["type1"].toInt(1));
            ware.disappearsWhenUsedUp = ware.limitPeriod == ShopOffer::Total;
            tell(ware, offer);
        }
        return all;
    };
    const auto buy = [where](const ShopOffer& ware, int count) {
        List<Json::Entry> values = where;
        values.insert(values.end(), {{"id", ware.id}, {"num", count}});
        return Request{request::buyInExchangeShop, values};
    };
    const auto bought = [sort](const Json& reply, ShopOffer& ware) -> ShopConfig::PurchaseResult {
        tell(ware, reply["1"]);
        purse().setAmount(sort.takes, reply["3"]);
        return {};
    };
    ShopConfig all{.listRequest = {request::exchangeShopOffers, where},
                   .readOffers = wares,
                   .purchaseRequest = buy,
                   .readPurchase = bought,
                   .shownCurrencies = {sort.takes}};
    if (shop == Arena) all.balanceRequest = askForPrestige;
    return all;
}

/*
 * Turns the kind of an exchange shop into the settings with which ShopPage runs it. The game's
 * table gives the item, price and level of an offer, while the server gives the remaining
 * purchases, the owned count and the balance. The functions in the settings keep copies of the
 * shop's data, so they can run long after exchangeShopConfig has returned.
 */
#include "game/Trade/ExchangeShops.h"

#include "data/Tables.h"
#include "net/requests/Contest.h"

namespace {

using enum ExchangeShopKind;

struct ShopKind {
    ExchangeShopKind kind;
    // Requests use this number. It is 0 if they leave it out.
    int shopType;
    Currency currency;
};
// Each kind needs an entry here, because exchangeShopConfig uses the result of its search without
// checking that one was found.
constexpr ShopKind shopKinds[] = {{Arena, 0, Currency::Prestige},
                                  {Tower, 2, Currency::TrialStones},
                                  {CrossContest, 3, Currency::Fame},
                                  {GuildBattle, 4, Currency::Exploits}};

void updateOffer(ShopOffer& offer, const Json& record) {
    offer.remainingPurchases = record["num1"].toInt();
    offer.ownedCount = record["had"].toLong();
}

// The shop's own replies may not contain the prestige.
Request prestigeRequest() {
    return {request::arenaState, {}, {.updateModels = [](const Json& reply) {
                purse().setAmount(Currency::Prestige, reply["3"]);
            }}};
}

}  // namespace

ShopOffer exchangeOfferFromRow(const Json& row, Currency currency) {
    return {.id = row["id"].toInt(),
            .itemStack = {{.kind = ItemKind(row["type"].toInt()), .id = row["item"].toInt()}, row["num"].toLong(1)},
            .stackPrice = {.currency = currency, .basePrice = row["price"].toLong()},
            .minLevel = row["level"].toInt()};
}

ShopConfig exchangeShopConfig(ExchangeShopKind kind) {
    const ShopKind shopKind = *std::ranges::find(shopKinds, kind, &ShopKind::kind);
    List<Json::Entry> shopValues;
    if (shopKind.shopType) shopValues = {{"shopType", shopKind.shopType}};
    const auto readOffers = [shopKind](const Json& reply) {
        // The arena has shopType 0, so its balance is not read here but fetched by
        // prestigeRequest.
        if (shopKind.shopType) purse().setAmount(shopKind.currency, reply["2"]);
        List<ShopOffer> offers;
        for (const Json& record : reply["1"]) {
            const Json row = table("data_shop_jingjichang_shop_jingjichang").find(record["id"]);
            // An offer that the table does not know has no item or price to show.
            if (row.isNull()) continue;
            ShopOffer& offer = offers.emplace_back(exchangeOfferFromRow(row, shopKind.currency));
            offer.limitPeriod = ShopOffer::LimitPeriod(row["type1"].toInt(1));
            // Offers limited by day or another recurring period stay in the list when they are
            // used up.
            offer.isRemovedAtPurchaseLimit = offer.limitPeriod == ShopOffer::Total;
            updateOffer(offer, record);
        }
        return offers;
    };
    const auto purchaseRequest = [shopValues](const ShopOffer& offer, int count) {
        List<Json::Entry> values = shopValues;
        values.insert(values.end(), {{"id", offer.id}, {"num", count}});
        return Request{request::buyInExchangeShop, values};
    };
    const auto readResultAndCorrectOffer = [shopKind](const Json& reply,
                                                      ShopOffer& offer) -> ShopConfig::RefusalOrNewList {
        // The record replaces the numbers that the page calculated in advance. The empty result
        // below means that the purchase succeeded and no new list came with it.
        updateOffer(offer, reply["1"]);
        purse().setAmount(shopKind.currency, reply["3"]);
        return {};
    };
    ShopConfig config{.listRequest = {request::exchangeShopOffers, shopValues},
                      .readOffers = readOffers,
                      .purchaseRequest = purchaseRequest,
                      .readResultAndCorrectOffer = readResultAndCorrectOffer,
                      .shownCurrencies = {shopKind.currency}};
    if (kind == Arena) config.balanceRequest = prestigeRequest;
    return config;
}

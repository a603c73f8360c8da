/*
 * Supplies the inn's side of a ShopPage: what to request, how to turn the reply into offers, and
 * how to buy. wares() picks the offers in the order of shown, and wareOf() joins each with the
 * state at the same index. After a purchase, bought() updates the count in the offer itself, so
 * its price can follow without a new list.
 */
#include "game/Shop/ItemShop.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "net/requests/Shop.h"

namespace {

// The shop lists these items in this order. The server offers more, which are sold on other screens.
constexpr int shown[] = {4015, 4007, 4008, 4016, 4901, 4001, 4002, 4003, 4004, 4006, 4029, 9501, 5844, 5845, 4077,
                         4076, 4078, 4079, 5849, 60,   4442, 4088, 4091, 4092, 4093, 58,   57,   3613, 3612};

// These items have an effect when they are received, so the player never owns any.
bool isUsedAtOnce(const Json& item) {
    // All three conditions must hold. The fallback of -1 keeps a row without an effecttype from
    // passing as 0.
    return item["type"].toInt() == int(ItemKind::Prop) && item["effecttype"].toInt(-1) == 0 &&
           item["auto"].toInt() == 1;
}

ShopOffer wareOf(const Json& offer, const Json& state) {
    const Item thing = Item::byId(offer["itemId"].toInt());
    // ownedCount is -1 for items used at once, in place of a number. The remaining purchases come
    // from cnt only if max is 0 or more.
    return {.id = offer["id"].toInt(),
            .itemStack = {thing},
            .price = {.basePrice = offer["price"].toLong(),
                      .priceIncrease = offer["addPrice"].toLong(),
                      .maxIncreases = offer["maxN"].toInt(),
                      .boughtCount = state["hadBuy"].toInt(),
                      .serverDecides = true},
            .ownedCount = isUsedAtOnce(thing.row()) ? -1 : state["hadCnt"].toLong(),
            .remainingPurchases = state["max"].toInt() < 0 ? ShopOffer::unlimited : state["cnt"].toInt(),
            .limitPeriod = ShopOffer::Day,
            .record = offer};
}

// Offer and state belong together by position alone, so the search stops at the end of the shorter
// list. With 3 offers and 2 states, the third offer is never looked at.
List<ShopOffer> wares(const Json& reply) {
    List<ShopOffer> all;
    for (const int item : shown)
        for (std::size_t i = 0; i < std::min(reply["1"].size(), reply["2"].size()); ++i)
            if (reply["1"][i]["itemId"].toInt() == item) {
                all.push_back(wareOf(reply["1"][i], reply["2"][i]));
                break;
            }
    return all;
}

Request buy(const ShopOffer& ware, int count) {
    // The total for the whole count is sent along, worked out from the price as the client knows
    // it.
    return {request::buyInShop,
            {{"id", std::to_string(ware.id)},
             {"n", std::to_string(count)},
             {"coinType", ware.record["coinType"].toString()},
             {"coin", std::to_string(ware.price.total(count))}}};
}

ShopConfig::PurchaseResult bought(const Json& reply, ShopOffer& ware) {
    // Falls back to the present count, so a reply without hadBuy does not reset it to 0.
    ware.price.boughtCount = reply["1"]["hadBuy"].toInt(ware.price.boughtCount);
    return {};
}

}  // namespace

ShopConfig innShopConfig() {
    return {.listRequest = {request::shopList},
            .readOffers = wares,
            .purchaseRequest = buy,
            .readPurchase = bought,
            .isPurchase = true,
            .soldOutText = tr("@goumaidsx")};
}

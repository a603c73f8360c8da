/*
 * Configures a ShopPage for the inn by supplying functions that read the offers, build a purchase
 * request and take in its result. The server's reply holds two parallel lists, the offers in "1"
 * and the player's state for each in "2". Both are joined into one ShopOffer, whose price depends
 * on how often the player has already bought.
 */
#include "game/Shop/InnShop.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "net/requests/Shop.h"

namespace {

// The shop lists these items in this order. The server offers more, which are sold on other screens.
constexpr int shownItemIds[] = {4015, 4007, 4008, 4016, 4901, 4001, 4002, 4003, 4004, 4006,
                                4029, 9501, 5844, 5845, 4077, 4076, 4078, 4079, 5849, 60,
                                4442, 4088, 4091, 4092, 4093, 58,   57,   3613, 3612};

// These items have an effect when they are received, so the player never owns any.
bool isUsedAtOnce(const Json& item) {
    // A missing effecttype is read as -1, so that it is not mistaken for the 0 that is asked for
    // here.
    return item["type"].toInt() == int(ItemKind::Prop) && item["effecttype"].toInt(-1) == 0 &&
           item["auto"].toInt() == 1;
}

ShopOffer offerFrom(const Json& record, const Json& state) {
    const Item item = Item::fromItemTable(record["itemId"].toInt());
    // A negative max means no limit, whatever cnt says: max -1 gives unlimited, while max 5 with
    // cnt 3 leaves 3 purchases. The record is kept because purchaseRequest needs its coinType.
    return {.id = record["id"].toInt(),
            .itemStack = {item},
            .stackPrice = {.basePrice = record["price"].toLong(),
                           .increasePerPurchase = record["addPrice"].toLong(),
                           .maxIncreases = record["maxN"].toInt(),
                           .alreadyBoughtCount = state["hadBuy"].toInt(),
                           .onlyServerChecksFunds = true},
            .ownedCount = isUsedAtOnce(item.row()) ? std::nullopt : std::optional(state["hadCnt"].toLong()),
            .remainingPurchases = state["max"].toInt() < 0 ? ShopOffer::unlimited : state["cnt"].toInt(),
            .limitPeriod = ShopOffer::Day,
            .record = record};
}

// The outer loop sets the order: if the server sends 4007 before 4015, 4015 still comes first.
// Items that are not in shownItemIds are dropped, and listed ones that the server does not send
// are skipped.
List<ShopOffer> readOffers(const Json& reply) {
    List<ShopOffer> offers;
    for (const int itemId : shownItemIds)
        for (std::size_t i = 0; i < std::min(reply["1"].listSize(), reply["2"].listSize()); ++i)
            if (reply["1"][i]["itemId"].toInt() == itemId) {
                offers.push_back(offerFrom(reply["1"][i], reply["2"][i]));
                // Only the first offer of an item is taken.
                break;
            }
    return offers;
}

Request purchaseRequest(const ShopOffer& offer, int count) {
    return {request::buyInShop,
            {{"id", std::to_string(offer.id)},
             {"n", std::to_string(count)},
             {"coinType", offer.record["coinType"].toString()},
             {"coin", std::to_string(offer.stackPrice.totalForNext(count))}}};
}

ShopConfig::RefusalOrNewList readResultAndCorrectOffer(const Json& reply, ShopOffer& offer) {
    // The new count matters for the price of the next purchase. If the reply has no hadBuy, the
    // old count is the fallback and stays.
    offer.stackPrice.alreadyBoughtCount = reply["1"]["hadBuy"].toInt(offer.stackPrice.alreadyBoughtCount);
    return {};
}

}  // namespace

ShopConfig innShopConfig() {
    return {.listRequest = {request::shopList},
            .readOffers = readOffers,
            .purchaseRequest = purchaseRequest,
            .readResultAndCorrectOffer = readResultAndCorrectOffer,
            .usesBuyTexts = true,
            .soldOutToast = tr("@goumaidsx")};
}

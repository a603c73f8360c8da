/*
 * Runs the black market shop in a popup and fetches its offers again when the server is due to
 * change them. The embedded ShopPage calls readList for each list reply, which plans the next
 * fetch and then converts the offers. Purchases are settled from their own short reply: it carries
 * the new balance and counts, which are written into the offer at hand.
 */
#include "game/Market/BlackMarketPopup.h"

#include "data/Texts.h"
#include "game/Trade/ShopPage.h"
#include "net/requests/Activity.h"

namespace {

constexpr int soldOutError = 2400003;

// Used for both the list and the purchase reply, which report the bought count in different
// places. Negative values are raised to 0 first: limit 4 and bought -1 give 4.
int remainingPurchases(const Json& offer, const Json& boughtCount) {
    return std::max(0, offer["selfLimit"].toInt()) - std::max(0, boughtCount.toInt());
}

List<ShopOffer> readOffers(const Json& reply) {
    // Reading the list also sets the balance, so the purse matches the prices as soon as the
    // offers appear.
    purse().setAmount(Currency::Points, reply["jifen"]);
    List<ShopOffer> offers;
    // The whole server record is stored with the offer because its `selfLimit` is needed again
    // after a purchase. A missing `num` counts as one piece.
    for (const Json& offer : reply["blackShopList"])
        offers.push_back({.id = offer["id"].toInt(),
                          .itemStack = {{.kind = ItemKind(offer["type"].toInt()), .id = offer["itemId"].toInt()},
                                        offer["num"].toLong(1)},
                          .stackPrice = {.currency = Currency::Points, .basePrice = offer["price"].toLong()},
                          .ownedCount = std::nullopt,
                          .remainingPurchases = remainingPurchases(offer, offer["selfBuy"]),
                          .shownMaxPurchases = offer["selfLimit"].toInt(),
                          .limitPeriod = ShopOffer::Batch,
                          .remainingStock = offer["serverLast"].toInt(),
                          .shownMaxStock = offer["serverLimit"].toInt(),
                          .record = offer});
    return offers;
}

// The reply is a list in which only the points and both counts matter.
ShopConfig::RefusalOrNewList readResultAndCorrectOffer(const Json& reply, ShopOffer& offer) {
    purse().setAmount(Currency::Points, reply[1]);
    offer.remainingStock = reply[3].toInt();
    // Entry 4 is the player's total of bought pieces. With a limit of 10 and a total of 7, 3
    // purchases remain.
    offer.remainingPurchases = remainingPurchases(offer.record, reply[4]);
    return {};
}

Request purchaseRequest(const ShopOffer& offer, int count) {
    return {request::buyInBlackMarket, {{"id", offer.id}, {"num", count}}};
}

}  // namespace

BlackMarketPopup::BlackMarketPopup() : Popup({.layout = "market/black"}) {
    // Planning the fetch here, and not once in the constructor, makes the chain go on: the
    // refetched list passes through this lambda again.
    const auto readList = [this](const Json& reply) {
        refetchAfter(reply["lastFlushTime"].toDouble() / 1000);
        return readOffers(reply);
    };
    // The page is kept as a weak reference because the popup's node tree holds it; the timer uses
    // it to refetch.
    embeddedShopPage_ = ui["page"].makeChild<ShopPage>(
        ui["page"].size(), ShopConfig{.listRequest = {request::blackMarketOffers},
                                      .onFirstListRefused = [this] { close(); },
                                      .readOffers = readList,
                                      .purchaseRequest = purchaseRequest,
                                      .readResultAndCorrectOffer = readResultAndCorrectOffer,
                                      .shownCurrencies = {Currency::Points},
                                      .soldOutToast = errorText(soldOutError),
                                      .stockTextKey = "@ServerStockLeft",
                                      .limitsCountToBalance = true});
}

// The server says when it will change the offers.
void BlackMarketPopup::refetchAfter(double secondsOrZeroForNever) {
    // Stopping first leaves at most one fetch planned, even when a list arrives before the earlier
    // timer has run out.
    refetchTimer_.stop();
    // Without a time in the reply the value is 0 and nothing is planned. Otherwise one second is
    // added, so that the fetch falls after the change and does not bring the old offers back.
    if (secondsOrZeroForNever > 0)
        refetchTimer_ =
            runAfter(secondsOrZeroForNever + 1, [this] { embeddedShopPage_->refetch(); }, {.usesRealTime = true});
}

#include "game/Market/BlackMarketPopup.h"

#include "data/Texts.h"
#include "game/Trade/ShopPage.h"
#include "net/requests/Activity.h"

namespace {

constexpr int soldOut = 2400003;

int leftOf(const Json& offer, const Json& bought) {
    return std::max(0, offer["selfLimit"].toInt()) - std::max(0, bought.toInt());
}

List<ShopOffer> wares(const Json& reply) {
    purse().setAmount(Currency::Points, reply["jifen"]);
    List<ShopOffer> all;
    for (const Json& offer : reply["blackShopList"])
        all.push_back({.id = offer["id"].toInt(),
                       .itemStack = {{.kind = ItemKind(offer["type"].toInt()), .id = offer["itemId"].toInt()},
                                     offer["num"].toLong(1)},
                       .price = {.currency = Currency::Points, .basePrice = offer["price"].toLong()},
                       .ownedCount = -1,
                       .remainingPurchases = leftOf(offer, offer["selfBuy"]),
                       .maxPurchases = offer["selfLimit"].toInt(),
                       .limitPeriod = ShopOffer::Batch,
                       .remainingStock = offer["serverLast"].toInt(),
                       .maxStock = offer["serverLimit"].toInt(),
                       .record = offer});
    return all;
}

// The reply is a list in which only the points and both counts matter.
ShopConfig::PurchaseResult bought(const Json& reply, ShopOffer& ware) {
    purse().setAmount(Currency::Points, reply[1]);
    ware.remainingStock = reply[3].toInt();
    ware.remainingPurchases = leftOf(ware.record, reply[4]);
    return {};
}

Request buy(const ShopOffer& ware, int count) {
    return {request::buyInBlackMarket, {{"id", ware.id}, {"num", count}}};
}

}  // namespace

BlackMarketPopup::BlackMarketPopup(const Options&) : Popup({.layout = "market/black"}) {
    const auto load = [this](const Json& reply) {
        refetchAfter(reply["lastFlushTime"].toDouble() / 1000);
        return wares(reply);
    };
    shop_ = ui["page"].makeChild<ShopPage>(ui["page"].size(), ShopConfig{.listRequest = {request::blackMarketOffers},
                                                                         .onListRefused = [this] { close(); },
                                                                         .readOffers = load,
                                                                         .purchaseRequest = buy,
                                                                         .readPurchase = bought,
                                                                         .shownCurrencies = {Currency::Points},
                                                                         .soldOutText = errorText(soldOut),
                                                                         .stockText = "@ServerStockLeft",
                                                                         .limitsCountToBalance = true});
}

// The server says when it will change the offers.
void BlackMarketPopup::refetchAfter(double seconds) {
    goodsTimer_.stop();
    if (seconds > 0) goodsTimer_ = runAfter(seconds + 1, [this] { shop_->refetch(); }, {.usesRealTime = true});
}

/*
 * Sells wares for points through an embedded ShopPage and renews them when the server changes its
 * goods. Each list that arrives sets the points in the purse and the timer for the next renewal.
 * After a purchase the reply corrects the points and the counts of that one ware, so no new list
 * is needed for them.
 */
#include "game/Market/BlackMarket.h"

#include "data/Texts.h"
#include "game/Trade/ShopPage.h"
#include "net/requests/Activity.h"

namespace {

constexpr int soldOut = 2400003;

// Negative numbers on either side count as 0 before subtracting: a limit of 5 with 2 bought leaves
// 3, and a limit of -1 with none bought leaves 0.
int leftOf(const Value& offer, const Value& bought) {
    return std::max(0, offer["selfLimit"].toInt()) - std::max(0, bought.toInt());
}

List<Article> wares(const Value& reply) {
    purse().set(Currency::Points, reply["jifen"]);
    List<Article> all;
    for (const Value& offer : reply["blackShopList"])
        all.push_back({.id = offer["id"].toInt(),
                       .thing = {{.kind = ITEM_TYPE(offer["type"].toInt()), .id = offer["itemId"].toInt()},
                                 offer["num"].toLong(1)},
                       .price = {.currency = Currency::Points, .first = offer["price"].toLong()},
                       .held = -1,
                       .left = leftOf(offer, offer["selfBuy"]),
                       .most = offer["selfLimit"].toInt(),
                       .period = Article::Lot,
                       .stock = offer["serverLast"].toInt(),
                       .mostStock = offer["serverLimit"].toInt(),
                       .told = offer});
    return all;
}

// The answer is a list, of which the points and both counts matter.
Shop::Bought bought(const Value& reply, Article& ware) {
    // The entries are found by position: 1 holds the points, 3 the common stock, 4 how many this
    // player has bought.
    purse().set(Currency::Points, reply[1]);
    ware.stock = reply[3].toInt();
    // The answer tells what was bought, not what is left, so the limit comes from the record kept
    // in `told`. A limit of 5 and an answer of 3 give 2.
    ware.left = leftOf(ware.told, reply[4]);
    return {};
}

Question buy(const Article& ware, int count) {
    return {request::buyInBlackMarket, {{"id", ware.id}, {"num", count}}};
}

}  // namespace

BlackMarket::BlackMarket(const Options&) : Popup({.layout = "market/black"}) {
    // This runs for each list, also for one that the timer asked for, so every renewal sets up the
    // next.
    const auto load = [this](const Value& reply) {
        renewAfter(reply["lastFlushTime"].toDouble() / 1000);
        return wares(reply);
    };
    shop_ = ui["page"].make<ShopPage>(ui["page"].size(), Shop{.list = {request::blackMarket},
                                                              .none = [this] { close(); },
                                                              .wares = load,
                                                              .buy = buy,
                                                              .bought = bought,
                                                              .takes = {Currency::Points},
                                                              .soldOut = errorText(soldOut),
                                                              .stockLeft = "@ServerStockLeft",
                                                              .asPaid = true});
}

// The server changes the goods at a time that it tells.
void BlackMarket::renewAfter(double seconds) {
    // The old timer belongs to the previous list and must not fire as well. If the new list tells
    // no time, none is left running.
    nextGoods_.stop();
    // The extra second keeps the request from coming before the change: a value of 60000 in the
    // reply becomes 60 seconds and waits 61.
    if (seconds > 0) nextGoods_ = after(seconds + 1, [this] { shop_->renew(); }, {.real = true});
}

/*
 * Sells the offers of the mall list, some of which stay closed until the player has paid enough.
 * Each reply passes through read, which updates the charge label and turns the offers into
 * articles for the ShopPage. The page starts with the reply fetched before the scene was built,
 * and purchases go out through buy.
 */
#include "game/Shop/HighShop.h"

#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Recharge/RechargeBox.h"
#include "game/Trade/ShopPage.h"
#include "net/requests/Shop.h"

namespace {

// NotEnoughPaid is 0. The value 1 has no name here and gets no special treatment in wares().
enum Status { NotEnoughPaid, SoldOut = 2 };

List<Article> wares(const Value& reply) {
    List<Article> all;
    for (const Value& offer : reply["list"]) {
        // Only the first reward of an offer is shown; its amount counts as 1 if none can be read.
        const Thing thing = Thing::item(offer["rewardIds"][0].toInt());
        const int status = offer["status"].toInt();
        // A sold-out status overrides the server's number: status 2 with num 5 still gives 0 left.
        // The raw offer is kept in told, because buy() takes shopId and coinType from it.
        all.push_back({.id = offer["id"].toInt(),
                       .thing = {thing, offer["rewardNums"][0].toLong(1)},
                       .price = {.first = offer["price"].toLong(), .unjudged = true},
                       .held = -1,
                       .left = status == SoldOut ? 0 : offer["num"].toInt(),
                       .period = Article::Day,
                       .closed = status == NotEnoughPaid ? tr("@notbeyondpay") : "",
                       .terms = tr("@OpenForPaid", offer["description"].toString()),
                       .told = offer});
    }
    return all;
}

Question buy(const Article& ware, int count) {
    return {request::buyInMall,
            {{"id", std::to_string(ware.thing.id)},
             {"n", std::to_string(count)},
             {"shopType", ware.told["shopId"].toString()},
             {"coinType", ware.told["coinType"].toString()},
             {"coin", std::to_string(ware.price.of(count))}}};
}

}  // namespace

HighShop::HighShop(const Value& known) : BaseScene({.content = "shop/high"}) {
    // The same reply carries the total charge and the offers, so the label is brought up to date
    // whenever the list is read.
    const std::function<void(const Value&)> told =
        guard([this](const Value& reply) { ui.text("chargeLabel", tr("@Yuan", reply["charge"].toLong())); });
    const auto read = [told](const Value& reply) {
        told(reply);
        return wares(reply);
    };
    Node& room = ui["page"];
    room.make<ShopPage>(room.size(), Shop{.list = {request::mallList},
                                          .known = known,
                                          .wares = read,
                                          .buy = buy,
                                          .buys = true,
                                          .soldOut = tr("@buymore"),
                                          .silent = true});
    onTap("payBtn", [this] { open<RechargeBox>(); });
}

void addHighShop(Navigator& navigator) {
    // One question is asked, so replies[0] in build is the answer to mallList.
    const auto fetch = [](const Value&) { return List<Question>{{request::mallList}}; };
    const auto build = [](const Value&, const List<Value>& replies) { return std::make_unique<HighShop>(replies[0]); };
    navigator.add(RewardLayerMgrType::highShop, {.fetch = fetch, .screen = build});
}

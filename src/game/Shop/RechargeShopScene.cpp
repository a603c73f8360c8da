#include "game/Shop/RechargeShopScene.h"

#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Recharge/RechargePopup.h"
#include "game/Trade/ShopPage.h"
#include "net/requests/Shop.h"

namespace {

enum Status { NotEnoughPaid, SoldOut = 2 };

List<ShopOffer> wares(const Json& reply) {
    List<ShopOffer> all;
    for (const Json& offer : reply["list"]) {
        const Item thing = Item::byId(offer["rewardIds"][0].toInt());
        const int status = offer["status"].toInt();
        all.push_back({.id = offer["id"].toInt(),
                       .itemStack = {thing, offer["rewardNums"][0].toLong(1)},
                       .price = {.basePrice = offer["price"].toLong(), .serverDecides = true},
                       .ownedCount = -1,
                       .remainingPurchases = status == SoldOut ? 0 : offer["num"].toInt(),
                       .limitPeriod = ShopOffer::Day,
                       .obstacle = status == NotEnoughPaid ? tr("@notbeyondpay") : "",
                       .conditions = tr("@OpenForPaid", offer["description"].toString()),
                       .record = offer});
    }
    return all;
}

Request buy(const ShopOffer& ware, int count) {
    return {request::buyInHighShop,
            {{"id", std::to_string(ware.itemStack.id)},
             {"n", std::to_string(count)},
             {"shopType", ware.record["shopId"].toString()},
             {"coinType", ware.record["coinType"].toString()},
             {"coin", std::to_string(ware.price.total(count))}}};
}

}  // namespace

RechargeShopScene::RechargeShopScene(const Json& known) : BaseScene({.contentLayout = "shop/high"}) {
    const std::function<void(const Json&)> told =
        onlyWhileAlive([this](const Json& reply) { ui.setText("chargeLabel", tr("@Yuan", reply["charge"].toLong())); });
    const auto read = [told](const Json& reply) {
        told(reply);
        return wares(reply);
    };
    Node& room = ui["page"];
    room.makeChild<ShopPage>(room.size(), ShopConfig{.listRequest = {request::highShopOffers},
                                                     .knownList = known,
                                                     .readOffers = read,
                                                     .purchaseRequest = buy,
                                                     .isPurchase = true,
                                                     .soldOutText = tr("@buymore"),
                                                     .deductsPrice = true});
    onTap("payBtn", [this] { open<RechargePopup>(); });
}

void registerRechargeShop(Navigator& navigator) {
    const auto fetch = [](const Json&) { return List<Request>{{request::highShopOffers}}; };
    const auto build = [](const Json&, const List<Json>& replies) {
        return std::make_unique<RechargeShopScene>(replies[0]);
    };
    navigator.add(PopupId::HighShop, {.requests = fetch, .buildScreen = build});
}

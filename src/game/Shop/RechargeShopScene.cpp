#include "game/Shop/RechargeShopScene.h"

#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Recharge/RechargePopup.h"
#include "game/Trade/ShopPage.h"
#include "net/requests/Shop.h"

namespace {

enum Status { NotEnoughPaid, SoldOut = 2 };

List<ShopOffer> readOffers(const Json& reply) {
    List<ShopOffer> offers;
    for (const Json& record : reply["list"]) {
        const Item item = Item::byId(record["rewardIds"][0].toInt());
        const int status = record["status"].toInt();
        offers.push_back({.id = record["id"].toInt(),
                          .itemStack = {item, record["rewardNums"][0].toLong(1)},
                          .price = {.basePrice = record["price"].toLong(), .serverDecides = true},
                          .ownedCount = -1,
                          .remainingPurchases = status == SoldOut ? 0 : record["num"].toInt(),
                          .limitPeriod = ShopOffer::Day,
                          .obstacle = status == NotEnoughPaid ? tr("@notbeyondpay") : "",
                          .conditionsText = tr("@OpenForPaid", record["description"].toString()),
                          .record = record});
    }
    return offers;
}

Request purchaseRequest(const ShopOffer& offer, int count) {
    return {request::buyInHighShop,
            {{"id", std::to_string(offer.itemStack.id)},
             {"n", std::to_string(count)},
             {"shopType", offer.record["shopId"].toString()},
             {"coinType", offer.record["coinType"].toString()},
             {"coin", std::to_string(offer.price.total(count))}}};
}

}  // namespace

RechargeShopScene::RechargeShopScene(const Json& knownReply) : BaseScene({.contentLayout = "shop/high"}) {
    const std::function<void(const Json&)> showRecharged =
        onlyWhileAlive([this](const Json& reply) { ui.setText("chargeLabel", tr("@Yuan", reply["charge"].toLong())); });
    const auto readOffersAndAmount = [showRecharged](const Json& reply) {
        showRecharged(reply);
        return readOffers(reply);
    };
    Node& container = ui["page"];
    container.makeChild<ShopPage>(container.size(), ShopConfig{.listRequest = {request::highShopOffers},
                                                               .knownList = knownReply,
                                                               .readOffers = readOffersAndAmount,
                                                               .purchaseRequest = purchaseRequest,
                                                               .usesBuyTexts = true,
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

#include "game/Shop/RechargeMilestoneShopScene.h"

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
        const Item item = Item::fromItemTable(record["rewardIds"][0].toInt());
        const int status = record["status"].toInt();
        offers.push_back({.id = record["id"].toInt(),
                          .itemStack = {item, record["rewardNums"][0].toLong(1)},
                          .stackPrice = {.basePrice = record["price"].toLong(), .onlyServerChecksFunds = true},
                          .ownedCount = std::nullopt,
                          .remainingPurchases = status == SoldOut ? 0 : record["num"].toInt(),
                          .limitPeriod = ShopOffer::Day,
                          .otherObstacleText = status == NotEnoughPaid ? tr("@notbeyondpay") : "",
                          .conditionsText = tr("@OpenForPaid", record["description"].toString()),
                          .record = record});
    }
    return offers;
}

Request purchaseRequest(const ShopOffer& offer, int count) {
    return {request::buyInRechargeMilestoneShop,
            {{"id", std::to_string(offer.itemStack.id)},
             {"n", std::to_string(count)},
             {"shopType", offer.record["shopId"].toString()},
             {"coinType", offer.record["coinType"].toString()},
             {"coin", std::to_string(offer.stackPrice.totalForNext(count))}}};
}

}  // namespace

RechargeMilestoneShopScene::RechargeMilestoneShopScene(const Json& offersReply)
    : BaseScene({.contentLayout = "shop/high"}) {
    const std::function<void(const Json&)> showRecharged =
        onlyWhileAlive([this](const Json& reply) { ui.setText("chargeLabel", tr("@Yuan", reply["charge"].toLong())); });
    const auto readOffersAndAmount = [showRecharged](const Json& reply) {
        showRecharged(reply);
        return readOffers(reply);
    };
    Node& container = ui["page"];
    container.makeChild<ShopPage>(container.size(), ShopConfig{.listRequest = {request::rechargeMilestoneShopOffers},
                                                               .knownListReply = offersReply,
                                                               .readOffers = readOffersAndAmount,
                                                               .purchaseRequest = purchaseRequest,
                                                               .usesBuyTexts = true,
                                                               .soldOutToast = tr("@buymore"),
                                                               .deductsPriceLocally = true});
    onTap("payBtn", [this] { open<RechargePopup>(); });
}

void registerRechargeMilestoneShop(Navigator& navigator) {
    const auto fetch = [](const Json&) { return List<Request>{{request::rechargeMilestoneShopOffers}}; };
    const auto build = [](const Json&, const List<Json>& replies) {
        return std::make_unique<RechargeMilestoneShopScene>(replies[0]);
    };
    navigator.add(PopupId::RechargeMilestoneShop, {.requests = fetch, .buildSceneInstead = build});
}
